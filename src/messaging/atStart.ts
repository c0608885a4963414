/*
 * Ties push clean-up to sign-outs and member changes by being imported, with nothing to call; the
 * outbox is loaded and watched only after whenIdle resolves, and a failure on that way is
 * swallowed.
 */
import { addSignOutTask } from "../session/signOutTasks";
import { hear } from "../shell/houseEvents";
import { whenIdle } from "../shell/whenIdle";
import { clearPushStateOnSessionEnd } from "./push/sessionEndCleanup";
import { disableDesktopNotificationsOnLogout, finishSignOut, takeOverDevice } from "./push/signOutPush";

addSignOutTask(disableDesktopNotificationsOnLogout);
clearPushStateOnSessionEnd();
finishSignOut();
hear("zorv:member-changed", () => void takeOverDevice());

// What is still to go out can wait for the page.
whenIdle()
  .then(() => import("./cache/messageOutbox"))
  .then(({ watchOutbox }) => watchOutbox())
  .catch(() => {});
