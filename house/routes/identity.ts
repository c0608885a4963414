import type { Routes } from "../requests";
import { accountSecurityRoutes } from "./identity/accountSecurity";
import { attemptTables } from "./identity/attempts";
import { authenticatorTables } from "./identity/authenticator";
import { emailSignInRoutes } from "./identity/emailSignIn";
import { passkeyRoutes, passkeyTables } from "./identity/passkeys";
import { passwordRoutes } from "./identity/passwords";
import { recoveryRoutes } from "./identity/recovery";
import { securityLogTables } from "./identity/securityLog";
import { singleSignOnRoutes } from "./identity/singleSignOn";
import { twoFactorRoutes } from "./identity/twoFactor";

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
