import { expect, test } from "vitest";
import { clientProfile, readClientStanding } from "./clientProfile";

const known = { id: "CL-001", name: "A. Book", interests: ["land"], budget: "AED 9M", joined: "2026-03" };
const member = { name: "Layla Haddad", ref: "CL-001", role: "client" };

test("a client's own name counts, and only on their own record", () => {
  expect(clientProfile("CL-001", known, member, undefined).name).toBe("Layla Haddad");
  expect(clientProfile("CL-001", known, { ...member, ref: "CL-9" }, undefined).name).toBe("A. Book");
  expect(clientProfile("CL-9", undefined, member, undefined)).toMatchObject({ id: "CL-9", name: "Layla Haddad" });
  expect(clientProfile("CL-9", undefined, null, undefined)).toMatchObject({
    name: "Client",
    interests: [],
    budget: "",
  });
});

test("tier, verification and ceiling are shown only as the House has them on file", () => {
  const inBook = { ...known, tier: "III", kyc: "VERIFIED", ceiling: 25_000_000 };
  const said = { tier: "II", kyc: "VERIFIED", ceiling: 40_000_000 };
  const nothing = { tier: null, kyc: null, ceiling: 0 };
  for (const [standing, expected] of [
    [readClientStanding({ on_file: true, ...said }), { ...said, standingState: "on_file" }],
    [readClientStanding({ on_file: true }), { ...nothing, standingState: "on_file" }],
    [readClientStanding({ on_file: false, ...said }), { ...nothing, standingState: "none" }],
    [{ error: "HTTP 503" }, { ...nothing, standingState: "error" }],
    [undefined, { ...nothing, standingState: "loading" }],
  ] as const) {
    expect(clientProfile("CL-001", inBook, member, standing)).toMatchObject(expected);
  }
});
