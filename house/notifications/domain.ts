/*
 * Joins the notifications' routes, their section of the Desk and their seed into one Domain for
 * the House.
 */
import type { Domain } from "../domain";
import { notificationDesk } from "./notificationDesk";
import { notificationRoutes } from "./notificationRoutes";
import { pushRoutes } from "./pushRoutes";
import { seedNotifications } from "./seedNotifications";

export const domain: Domain = {
  routes: [notificationRoutes, pushRoutes],
  desk: [notificationDesk],
  seed: { notifications: seedNotifications },
};
