import { addSignOutTask } from "../session/signOutTasks";
import { disableDesktopNotificationsOnLogout } from "./push/signOutPush";

addSignOutTask(disableDesktopNotificationsOnLogout);
