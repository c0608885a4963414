import { expect, test } from "vitest";
import { base64UrlToUint8Array, uint8ArrayToBase64Url } from "./base64Url";

test.each([
  [[], ""],
  [[255], "_w"],
  [[255, 239], "_-8"],
  [[251, 255, 191], "-_-_"],
])("bytes %j are %j in base64url", (bytes, text) => {
  expect(uint8ArrayToBase64Url(bytes)).toBe(text);
  // A view on part of a buffer, as some authenticators answer.
  expect(uint8ArrayToBase64Url(new DataView(Uint8Array.from([1, ...bytes, 2]).buffer, 1, bytes.length))).toBe(text);
  for (const fill of ["", "=".repeat((4 - (text.length % 4)) % 4)]) {
    expect([...base64UrlToUint8Array(` ${text}${fill} `)]).toEqual(bytes);
  }
});
