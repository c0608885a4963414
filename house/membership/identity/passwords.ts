/*
 * Checks passwords at sign-in and lets a signed-in member set or change one. Both routes count a
 * try under the member's address before comparing, so wrong guesses at either add up to one lock;
 * a right password that suffices clears the count. After three wrong ones a right password gives a
 * ticket for a mailed code instead of a session, unless two-factor asks for a code anyway.
 * Passwords are stored as Argon2 hashes.
 */
import { hash, hashSync, verify } from "@node-rs/argon2";
import { asText } from "../../../src/session/requests/replyFields";
import { findMemberByEmail, type Member } from "../../accounts";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { endSessionsOf } from "../../sessions";
import type { Store } from "../../store";
import { makeToken } from "../../tokens";
import { attemptsAt, countAttempt, forgetAttempts } from "./attempts";
import { acceptSecondFactor, hasTwoFactor } from "./authenticator";
import { logSecurity } from "./securityLog";
import { continueSignIn, readSignInWish } from "./signInSteps";

/** The ticket for a right password that doesn't suffice: with it, the mailed code completes that sign-in. */
export const EMAIL_CODE_TICKET = "e-mail code ticket";

/** After this many wrong passwords the right one needs a mailed code too. */
const FAILURES_BEFORE_EMAIL = 3;

export const passwordAttempts = (email: string) => `password ${email.trim().toLowerCase()}`;

const LOCKED = "Too many wrong passwords. Please wait 15 minutes, or sign in with an e-mail code.";

/** Checked for unknown addresses, so that refusing them takes as long as refusing a wrong password. */
const nobodysHash = hashSync(crypto.randomUUID());

/**
 * The hash is verified even without a member or a password; the second half then turns the outcome
 * into false.
 */
const isPassword = async (member: Member | undefined, password: string) =>
  (await verify(member?.password_hash || nobodysHash, password)) && Boolean(member?.password_hash);

/** Refuses a password that is too short; nothing has changed then. */
export function checkNewPassword(password: string): void {
  if (password.length < 12) throw new Refusal(400, "Please choose a password of at least 12 characters.");
}

export async function setPassword(store: Store, memberId: string, password: string): Promise<void> {
  store.run("update members set password_hash = ? where id = ?", await hash(password), memberId);
}

export const passwordRoutes: Routes = ({ members, anyone }, house) => {
  const { store } = house;

  anyone.post("/auth/password/login", async ({ given, request }) => {
    const email = asText(given.email);
    const what = passwordAttempts(email);
    // Read before this try is counted: after three wrong ones failures is 3, and a right fourth
    // gets the ticket.
    const failures = attemptsAt(store, what);
    // Counted before the slow comparison, so tries sent at the same time count as well. With five
    // counted, the sixth gets 423 even with the right password.
    countAttempt(store, what, 423, LOCKED);
    const member = findMemberByEmail(store, email);
    if (!(await isPassword(member, asText(given.password))) || !member) {
      if (member) {
        logSecurity(store, {
          request,
          member,
          event_kind: "Wrong password",
          risk_level: "medium",
          auth_method: "Password",
        });
      }
      throw new Refusal(401, "Invalid email or password.");
    }
    if (failures >= FAILURES_BEFORE_EMAIL && !hasTwoFactor(store, member.id)) {
      // The count isn't cleared here, so further tries still lead towards the lock.
      return {
        requires_email_code: true,
        email_code_ticket: makeToken(store, EMAIL_CODE_TICKET, { subject: member.id, minutes: 15 }),
      };
    }
    forgetAttempts(store, what);
    return continueSignIn(store, request, member, { method: "Password", wish: readSignInWish(given) });
  });

  members.post("/auth/password/set", async (asked) => {
    const { member, session, given } = asked;
    const password = asText(given.new_password);
    checkNewPassword(password);
    // A member without a password, who signed in another way, sets the first one with nothing
    // more.
    if (member.password_hash) {
      const what = passwordAttempts(member.email);
      countAttempt(store, what, 423, LOCKED);
      if (!(await isPassword(member, asText(given.current_password)))) {
        throw new Refusal(400, "The current password is wrong.");
      }
      forgetAttempts(store, what);
      if (hasTwoFactor(store, member.id) && !(await acceptSecondFactor(store, member.id, asText(given.mfa_code)))) {
        throw new Refusal(400, "Please enter a current two-factor code or a backup code.");
      }
    }
    await setPassword(store, member.id, password);
    if (given.revoke_other_sessions === true) endSessionsOf(store, member.id, session.id);
    logSecurity(store, { ...asked, event_kind: "Password changed", risk_level: "medium" });
    return {};
  });
};
