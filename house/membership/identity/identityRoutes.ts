/*
 * Joins the ways to sign in and the account security routes into one set. The tables are created
 * first, since the route modules share them: attempts, for instance, are counted for mailed codes
 * and for two-factor codes alike. Then each module gets the same senders and House.
 */
import type { Routes } from "../../routes";
import { accountSecurityRoutes } from "./accountSecurity";
import { attemptTables } from "./attempts";
import { authenticatorTables } from "./authenticator";
import { emailSignInRoutes } from "./emailSignIn";
import { passkeyRoutes, passkeyTables } from "./passkeys";
import { passwordRoutes } from "./passwords";
import { recoveryRoutes } from "./recovery";
import { securityLogTables } from "./securityLog";
import { singleSignOnRoutes } from "./singleSignOn";
import { twoFactorRoutes } from "./twoFactor";

/** Every way to prove who one is, and what keeps an account safe. */
export const identityRoutes: Routes = (senders, house) => {
  for (const tables of [attemptTables, authenticatorTables, passkeyTables, securityLogTables]) tables(house.store);
  emailSignInRoutes(senders, house);
  passwordRoutes(senders, house);
  recoveryRoutes(senders, house);
  passkeyRoutes(senders, house);
  twoFactorRoutes(senders, house);
  singleSignOnRoutes(senders, house);
  accountSecurityRoutes(senders, house);
};
