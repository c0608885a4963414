/*
 * Runs server replies through the receipt reader and compares the words that come out: a sentence
 * for a good receipt, an error for one with missing or unknown parts. How far the documents are
 * read is checked apart, as it doesn't pass through that reader.
 */
import { expect, test } from "vitest";
import { documentReading, normalizeUploadReceipt, uploadReceiptSentence } from "./uploadReceipt";

const file = (more: object = {}) => ({ name: "plan.pdf", ...more });

// The first row is wrapped in receipt and uses status and file_receipts in place of stage and
// files. In the second, a node_id alone makes a file stored.
test.each([
  [{ receipt: { id: "U-1", status: "ready", file_receipts: [] } }, "Inventory ready. No files in this receipt."],
  [
    { id: "U-1", stage: "processing", files: [file({ node_id: "n" }), file({ node_id: "m" }), file()] },
    "Files received; inventory is processing. Files: 2 stored, 1 pending.",
  ],
  [
    { id: "U-1", stage: "needs_attention", detail: "One plan is missing.", files: [file({ storage_state: "failed" })] },
    "Upload needs attention. One plan is missing. Files: 1 failed.",
  ],
])("%j reads %s", (reply, sentence) => {
  expect(uploadReceiptSentence(reply)).toBe(sentence);
});

test.each([
  [null, "The server did not return an upload receipt."],
  [{ id: "U-1", stage: "done", files: [] }, "unknown state. Reopen"],
  [{ id: "U-1", stage: "ready" }, "did not include its files"],
  [{ id: "U-1", stage: "ready", files: [file({ storage_state: "deleted" })] }, "unknown storage state"],
])("%j isn't taken for a good receipt", (reply, words) => {
  // A string given to toThrow need only be part of the message.
  expect(() => normalizeUploadReceipt(reply)).toThrow(words);
});

test("an upload is ready before its documents are read", () => {
  expect(documentReading({ stage: "ready", intelligence: { running: 2, ready: 3 } })).toBe(
    "Document AI: 2 running · 3 ready. Inventory is ready; document reading is still in progress.",
  );
  expect(documentReading({ stage: "ready", intelligence: {} })).toBe("Document AI: No documents to read");
});
