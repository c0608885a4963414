/*
 * Runs the picture loader with real image elements to pin down what it keeps: a load from a room's
 * address is shared, a failed one or a blob's is not.
 */
import { expect, test, vi } from "vitest";
import { loadBackgroundImage } from "./backgroundImages";
import { makeCanvas } from "./framePainter";

test("a room's picture is loaded once for all who want it, and again after a failure", async () => {
  const src = "/backgrounds/minimal-studio.webp";
  const [first, second] = await Promise.all([loadBackgroundImage(src), loadBackgroundImage(src)]);
  expect(first?.naturalWidth).toBe(1280);
  expect(second).toBe(first);

  const gone = "/backgrounds/gone.webp";
  // Counts the requests: a failure left in the cache would reject the second try without setting
  // src again.
  const asked = vi.spyOn(HTMLImageElement.prototype, "src", "set");
  for (let tries = 1; tries <= 2; tries += 1) {
    await expect(loadBackgroundImage(gone)).rejects.toThrow(`Failed to load background image: ${gone}`);
    expect(asked).toHaveBeenCalledTimes(tries);
  }
  asked.mockRestore();
});

test("a member's own photograph isn't held once its address is given up", async () => {
  const photo = await new Promise<Blob | null>((made) => makeCanvas(4, 3).toBlob(made));
  const src = URL.createObjectURL(photo as Blob);
  // Blob addresses bypass the cache, so two calls make two elements.
  expect(await loadBackgroundImage(src)).not.toBe(await loadBackgroundImage(src));
  URL.revokeObjectURL(src);
  await expect(loadBackgroundImage(src)).rejects.toThrow("Failed to load");
});
