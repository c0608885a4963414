/*
 * Lets members add, list, rename and revoke passkeys, and lets a visitor sign in with one.
 * Enrolment and sign-in both take two requests: the first hands out options with a challenge
 * stored for five minutes, the second spends that challenge and has the library check the answer
 * against it, our origins and RP_ID. Enrolment stores the public key and counter that a later
 * sign-in is checked against, and a good sign-in writes the new counter back. Revoked rows stay in
 * the table, so a query for usable passkeys must filter on revoked_at.
 */
import {
  generateAuthenticationOptions,
  generateRegistrationOptions,
  verifyAuthenticationResponse,
  verifyRegistrationResponse,
} from "@simplewebauthn/server";
import { decodeClientDataJSON } from "@simplewebauthn/server/helpers";
import { asRecord, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { PORTAL_DEV_PORTS } from "../../../src/shell/portalNames";
import { findMember } from "../../accounts";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { isoNow, newId, type Store } from "../../store";
import { makeToken, spendToken } from "../../tokens";
import { logSecurity } from "./securityLog";
import { continueSignIn, readSignInWish } from "./signInSteps";

/** Passkeys belong to the host, so one works at every portal on this machine. */
const RP_ID = "localhost";
/**
 * Compared in full with the origin the browser reports, port included: a page on port 5195 passes
 * and one on port 8080 doesn't, though both are localhost.
 */
const origins = Object.values(PORTAL_DEV_PORTS).map((port) => `http://localhost:${port}`);

/** The only page around the terminal: the installed gate shows it in a frame. */
const GATE = `http://localhost:${PORTAL_DEV_PORTS.gate}`;

interface Passkey {
  id: string;
  member_id: string;
  label: string;
  credential_id: string;
  public_key: string;
  /** How often it was used, where the authenticator counts; a copied one falls behind. */
  counter: number;
  backed_up: number;
  last_used_at: string | null;
  revoked_at: string | null;
}

export function passkeyTables(store: Store): void {
  store.createTables(`
    create table if not exists passkeys (
      id text primary key, member_id text not null references members(id), label text not null,
      credential_id text not null unique, public_key text not null, counter integer not null,
      backed_up integer not null, last_used_at text, revoked_at text);
  `);
}

const passkeysOf = (store: Store, memberId: string) =>
  store.all<Passkey>("select * from passkeys where member_id = ? order by rowid", memberId);

const keepChallenge = (store: Store, purpose: string, subject: string, challenge: string) =>
  makeToken(store, purpose, { subject, data: { challenge }, minutes: 5 });

/** Whether a passkey was made in a window of ours. The library checks the page around a frame only at a sign-in. */
const isOurWindow = ({ clientDataJSON }: ReplyRecord) =>
  (decodeClientDataJSON(asText(clientDataJSON)).topOrigin ?? GATE) === GATE;

const REGISTER = "passkey enrolment";
const SIGN_IN = "passkey sign-in";

export const passkeyRoutes: Routes = ({ members, anyone }, house) => {
  const { store } = house;

  members.post("/auth/passkeys/register/options", async ({ member }) => {
    const publicKey = await generateRegistrationOptions({
      rpName: "Zorv Qent",
      rpID: RP_ID,
      userID: new TextEncoder().encode(member.id),
      userName: member.email,
      userDisplayName: member.name,
      excludeCredentials: passkeysOf(store, member.id)
        .filter((passkey) => !passkey.revoked_at)
        .map((passkey) => ({ id: passkey.credential_id })),
      // It must sign a member in on its own, and stand for two factors.
      authenticatorSelection: { residentKey: "required", requireResidentKey: true, userVerification: "required" },
    });
    // Stored with the member as its subject, so that the verify route can refuse a challenge that
    // was handed to someone else.
    return { challenge_id: keepChallenge(store, REGISTER, member.id, publicKey.challenge), publicKey };
  });

  members.post("/auth/passkeys/register/verify", async (asked) => {
    const { member, given } = asked;
    const credential = asRecord(given.credential);
    const response = asRecord(credential.response);
    // Spent before the answer is checked, so a failed try needs fresh options too.
    const challenge = spendToken<{ challenge: string }>(store, REGISTER, asText(given.challenge_id));
    // An unknown or spent challenge has no subject and fails here as well, as undefined differs
    // from the member's id.
    if (challenge?.subject !== member.id) throw new Refusal(400, "That took too long. Please add the passkey again.");
    const { verified, registrationInfo } = await verifyRegistrationResponse({
      response: {
        id: asText(credential.id),
        rawId: asText(credential.rawId),
        type: "public-key",
        clientExtensionResults: {},
        response: {
          clientDataJSON: asText(response.clientDataJSON),
          attestationObject: asText(response.attestationObject),
        },
      },
      expectedChallenge: challenge.data.challenge,
      expectedOrigin: origins,
      expectedRPID: RP_ID,
    }).catch(() => ({ verified: false, registrationInfo: undefined }));
    // The library throws on a wrong origin or challenge; the catch above turns that into verified:
    // false, so it ends in the same 400. The window check comes last because it decodes
    // clientDataJSON, which the library has parsed by then.
    if (!verified || !registrationInfo || !isOurWindow(response)) {
      throw new Refusal(400, "That passkey could not be verified. Please try again.");
    }
    const { credential: key, credentialBackedUp } = registrationInfo;
    // Revoked rows count too: they keep their credential_id, and the column is unique.
    if (store.first("select id from passkeys where credential_id = ?", key.id)) {
      throw new Refusal(409, "That passkey is already in use.");
    }
    store.insert("passkeys", {
      id: newId("passkey"),
      member_id: member.id,
      label: asText(given.label).trim() || "Passkey",
      credential_id: key.id,
      public_key: Buffer.from(key.publicKey).toString("base64url"),
      counter: key.counter,
      backed_up: credentialBackedUp,
    });
    logSecurity(store, { ...asked, event_kind: "Passkey added", risk_level: "medium" });
    return {};
  });

  // The same for everyone: naming a member's passkeys would tell who is one.
  anyone.post("/auth/passkeys/login/options", async () => {
    // No allowCredentials is given, so the browser itself offers the passkeys it finds for RP_ID.
    // That works because enrolment requires a resident key.
    const publicKey = await generateAuthenticationOptions({ rpID: RP_ID, userVerification: "required" });
    return { challenge_id: keepChallenge(store, SIGN_IN, "", publicKey.challenge), publicKey };
  });

  anyone.post("/auth/passkeys/login/verify", async ({ given, request }) => {
    const credential = asRecord(given.credential);
    const response = asRecord(credential.response);
    const challenge = spendToken<{ challenge: string }>(store, SIGN_IN, asText(given.challenge_id));
    const passkey = store.first<Passkey>(
      "select * from passkeys where credential_id = ? and revoked_at is null",
      asText(credential.id),
    );
    const member = passkey && findMember(store, passkey.member_id);
    const refusal = new Refusal(401, "That passkey could not be verified. Please try again.");
    // An unknown passkey, a revoked one and a spent challenge get the same words as a bad
    // signature, so the reply doesn't tell them apart.
    if (!challenge || !member) throw refusal;
    // Besides the signature, the library compares counters and throws if the new one isn't higher,
    // unless both are 0: with 7 stored, 7 is refused and 8 passes. The catch makes that the same
    // refusal.
    const { verified, authenticationInfo } = await verifyAuthenticationResponse({
      response: {
        id: asText(credential.id),
        rawId: asText(credential.rawId),
        type: "public-key",
        clientExtensionResults: {},
        response: {
          clientDataJSON: asText(response.clientDataJSON),
          authenticatorData: asText(response.authenticatorData),
          signature: asText(response.signature),
        },
      },
      expectedChallenge: challenge.data.challenge,
      expectedOrigin: origins,
      expectedTopOrigin: GATE,
      expectedRPID: RP_ID,
      credential: {
        id: passkey.credential_id,
        publicKey: new Uint8Array(Buffer.from(passkey.public_key, "base64url")),
        counter: passkey.counter,
      },
    }).catch(() => ({ verified: false, authenticationInfo: undefined }));
    if (!verified || !authenticationInfo) {
      logSecurity(store, {
        request,
        member,
        event_kind: "Passkey refused",
        risk_level: "high",
        auth_method: "Passkey",
      });
      throw refusal;
    }
    // Without the new counter a copied authenticator wouldn't be noticed next time. It is written
    // before the sign-in goes on, also where the member must still choose a seat.
    store.run(
      "update passkeys set counter = ?, backed_up = ?, last_used_at = ? where id = ?",
      authenticationInfo.newCounter,
      authenticationInfo.credentialBackedUp ? 1 : 0,
      isoNow(),
      passkey.id,
    );
    // secondFactor tells the later steps that two factors are proven: the passkey and the user
    // verification asked for with it. So a member with two-factor isn't asked for a code.
    return continueSignIn(
      store,
      request,
      member,
      { method: "Passkey", wish: readSignInWish(given) },
      { secondFactor: true },
    );
  });

  members.get("/auth/passkeys", ({ member }) => {
    const passkeys = passkeysOf(store, member.id).map((passkey) => ({
      id: passkey.id,
      label: passkey.label,
      rp_id: RP_ID,
      backed_up: passkey.backed_up === 1,
      last_used_at: passkey.last_used_at,
      revoked_at: passkey.revoked_at,
    }));
    return { passkeys };
  });

  // The sql is the start of an update with one placeholder, since value, id and memberId are bound
  // in that order. A foreign, unknown or already revoked passkey changes no row and gives the same
  // 404.
  const change = (sql: string, memberId: string, id: string, value: string) => {
    const changed = store.run(`${sql} where id = ? and member_id = ? and revoked_at is null`, value, id, memberId);
    if (!changed) throw new Refusal(404, "That passkey no longer exists.");
  };

  members.patch("/auth/passkeys/:id", ({ member, id, given }) => {
    const label = asText(given.label).trim();
    if (!label) throw new Refusal(400, "Please give the passkey a name.");
    change("update passkeys set label = ?", member.id, id, label);
    return {};
  });

  members.delete("/auth/passkeys/:id", (asked) => {
    // Sets a time rather than removing the row, so the passkey stays in the member's list. A
    // second call finds no open row and ends in 404 before anything is logged.
    change("update passkeys set revoked_at = ?", asked.member.id, asked.id, isoNow());
    logSecurity(store, { ...asked, event_kind: "Passkey revoked", risk_level: "medium" });
    return {};
  });
};
