import { expect, test } from "vitest";
import { clientProfile, readClientStanding } from "./clientProfile";

const member = { name: "Layla Haddad", ref: "CL-001", role: "client" };

test("a client whom the House admits without a name is its client all the same", () => {
  expect(clientProfile("CL-9", member, undefined)).toMatchObject({ id: "CL-9", name: "Layla Haddad" });
  expect(clientProfile("CL-9", null, undefined)).toMatchObject({ id: "CL-9", name: "Client" });
});

test("tier, verification and ceiling are shown only as the House has them on file", () => {
  const said = { tier: "II", kyc: "VERIFIED", ceiling: 40_000_000 };
  const nothing = { tier: null, kyc: null, ceiling: 0 };
  for (const [standing, expected] of [
    [readClientStanding({ on_file: true, ...said }), { ...said, standingState: "on_file" }],
    [readClientStanding({ on_file: true, ...said, tier: 2 }), { ...said, tier: "2", standingState: "on_file" }],
    [readClientStanding({ on_file: true }), { ...nothing, standingState: "on_file" }],
    [readClientStanding({ on_file: false, ...said }), { ...nothing, standingState: "none" }],
    [{ error: "HTTP 503" }, { ...nothing, standingState: "error" }],
    [undefined, { ...nothing, standingState: "loading" }],
  ] as const) {
    expect(clientProfile("CL-001", member, standing)).toMatchObject(expected);
  }
});
