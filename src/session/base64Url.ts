type Bytes = ArrayBuffer | ArrayBufferView | ArrayLike<number>;

/** Reads base64url, with or without its "=" fill. */
export function base64UrlToUint8Array(text: string): Uint8Array<ArrayBuffer> {
  if (typeof atob !== "function") throw new Error("No base64 decoder available");
  const base64 = text.trim().replace(/-/g, "+").replace(/_/g, "/");
  return Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
}

/** Writes bytes as base64url without "=" fill. */
export function uint8ArrayToBase64Url(bytes: Bytes): string {
  if (typeof btoa !== "function") throw new Error("No base64 encoder available");
  const letters = Array.from(byteList(bytes), (byte) => String.fromCharCode(byte)).join("");
  return btoa(letters).replace(/\+/g, "-").replace(/\//g, "_").replace(/=+$/, "");
}

function byteList(bytes: Bytes): ArrayLike<number> {
  if (ArrayBuffer.isView(bytes)) return new Uint8Array(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  return bytes instanceof ArrayBuffer ? new Uint8Array(bytes) : bytes;
}
