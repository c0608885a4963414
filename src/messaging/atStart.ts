import { addSignOutTask } from "../session/signOutTasks";
import { whenIdle } from "../shell/whenIdle";
import { clearPushStateOnSessionEnd } from "./push/sessionEndCleanup";
import { disableDesktopNotificationsOnLogout, finishSignOut } from "./push/signOutPush";

addSignOutTask(disableDesktopNotificationsOnLogout);
clearPushStateOnSessionEnd();
finishSignOut();

// What is still to go out can wait for the page.
whenIdle()
  .then(() => import("./cache/messageOutbox"))
  .then(({ watchOutbox }) => watchOutbox())
  .catch(() => {});
