import { expect, test, vi } from "vitest";
import { HouseRefusal } from "../requests/askHouse";
import { sendOnce } from "./sendOnce";

const lost = new HouseRefusal("No answer.");

test.each([
  ["is there", lost, async () => "found", "found", 1],
  ["isn't there", lost, async () => undefined, "sent", 2],
  ["a gateway gave up on", new HouseRefusal("Too slow.", 504), async () => "found", "found", 1],
  ["was answered in a way that can't be read", new HouseRefusal("What?", 200), async () => "found", "found", 1],
])("after a lost answer, what %s is sent once", async (what, lost, arrived, reply, times) => {
  const send = vi.fn().mockRejectedValueOnce(lost).mockResolvedValue("sent");
  const again = () => sendOnce(what, { before: 1, send, arrived });
  await expect(again()).rejects.toBe(lost);
  expect(await again()).toBe(reply);
  expect(send).toHaveBeenCalledTimes(times);
});

test("nothing goes out again while the list can't be read; where it can't tell, the member decides", async () => {
  const send = vi.fn().mockRejectedValueOnce(lost).mockResolvedValue("sent");
  const arrived = vi.fn().mockRejectedValueOnce(lost).mockRejectedValueOnce(new Error("Perhaps."));
  const again = () => sendOnce("offer", { before: 1, send, arrived });
  for (const words of ["No answer.", "No answer.", "Perhaps."]) await expect(again()).rejects.toThrow(words);
  expect(send).toHaveBeenCalledOnce();
  expect(await again()).toBe("sent");
  expect(arrived).toHaveBeenCalledWith(1);
});

test("a refusal is an answer: nothing is looked for", async () => {
  const arrived = vi.fn();
  const send = vi.fn().mockRejectedValueOnce(new HouseRefusal("Closed.", 503)).mockResolvedValue("sent");
  await expect(sendOnce("refused", { before: null, send, arrived })).rejects.toThrow("Closed.");
  expect(await sendOnce("refused", { before: null, send, arrived })).toBe("sent");
  expect(arrived).not.toHaveBeenCalled();
});
