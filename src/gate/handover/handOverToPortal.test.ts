import { expect, test } from "vitest";
import { handoverAddress } from "./handOverToPortal";
import { buildStandalonePortalFrameUrl, sanitizeHandoverQuery } from "./standalonePortalSession";

const query = "?seat=client&view=enter&install=1&thread=7&sat=44&declined=1&reveal=r&invite=i";

test.each([
  ["client", "a+b/c=&d", query, "http://localhost:5190?install=1&thread=7&sat=44#token=a%2Bb%2Fc%3D%26d"],
  ["broker", "", "?portal=broker", "http://localhost:5191"],
  ["gate", "t", "", "http://localhost:5173#token=t"],
  ["toString", "t", "", "http://localhost:5173#token=t"],
])("a browser takes a session of the portal %j to its address", (portal, token, gateQuery, address) => {
  expect(handoverAddress(portal, token, gateQuery)).toBe(address);
});

test("a framed portal learns nothing of the gate's own address, and its insets from the gate alone", () => {
  const searchPart = sanitizeHandoverQuery(`${query}&standalone=0`);
  expect(searchPart).toBe("thread=7&standalone=0");
  expect(buildStandalonePortalFrameUrl({ portal: "client", token: "t", searchPart, nonce: 1 })).toBe(
    "http://localhost:5190?thread=7&standalone=1#token=t",
  );
  // Somebody else may have signed in since the app was closed.
  expect(buildStandalonePortalFrameUrl({ portal: "client", token: "t", searchPart, nonce: 0 })).toContain("&mailed=");
});
