import { useState } from "react";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { MediaLightbox } from "./MediaLightbox";
import type { MediaItem } from "./mediaItem";

const picture = (title: string): MediaItem => ({
  type: "image",
  title,
  url: `https://pictures.example/${title}.jpg`,
  origin_url: "https://www.homes.example/7",
});

/** A page with a lightbox that its buttons open. */
function Page({ items, start = 0 }: { items: MediaItem[]; start?: number }) {
  const [index, setIndex] = useState<number | null>(null);
  return (
    <>
      <button type="button" onClick={() => setIndex(start)}>
        Open
      </button>
      {index === null ? null : (
        <MediaLightbox items={items} index={index} onIndex={setIndex} onClose={() => setIndex(null)} framed={false} />
      )}
    </>
  );
}

test("pictures are paged round by keyboard, and the focus stays inside until they are closed", async () => {
  const behind = vi.fn();
  document.addEventListener("keydown", behind);
  const screen = await render(<Page items={[picture("Pool"), picture("Hall"), picture("Roof")]} start={9} />);
  const opener = screen.getByRole("button", { name: "Open" });
  await opener.click();
  await expect.element(screen.getByRole("dialog", { name: "Roof" })).toHaveTextContent("3 / 3");
  await expect.element(screen.getByRole("button", { name: "Close" })).toHaveFocus();

  await userEvent.keyboard("{ArrowRight}");
  await expect.element(screen.getByRole("dialog", { name: "Pool" })).toHaveTextContent("1 / 3");
  await userEvent.keyboard("{ArrowLeft}{ArrowLeft}");
  await expect.element(screen.getByRole("dialog", { name: "Hall" })).toBeVisible();
  await screen.getByRole("button", { name: "Next image" }).click();
  await expect.element(screen.getByRole("dialog", { name: "Roof" })).toBeVisible();

  await screen.getByRole("heading").click();
  await userEvent.keyboard("{Tab}");
  await expect.element(screen.getByRole("button", { name: "Close" })).toHaveFocus();
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  await expect.element(screen.getByRole("link", { name: "homes.example", exact: true })).toHaveFocus();
  await userEvent.keyboard("{Tab}");
  await expect.element(screen.getByRole("button", { name: "Close" })).toHaveFocus();

  behind.mockClear();
  await userEvent.keyboard("{Escape}");
  await expect.element(screen.getByRole("dialog")).not.toBeInTheDocument();
  await expect.element(opener).toHaveFocus();
  expect(behind).not.toHaveBeenCalled();
  document.removeEventListener("keydown", behind);
});

test("a picture that doesn't load leads to the page it came from, and the next one is tried afresh", async () => {
  const screen = await render(
    <Page items={[picture("Gone"), { type: "image", url: "http://pictures.example/a.jpg" }]} />,
  );
  await screen.getByRole("button", { name: "Open" }).click();
  await expect.element(screen.getByText("This image could not be loaded here.")).toBeVisible();
  await expect
    .element(screen.getByRole("link", { name: "Open on homes.example" }))
    .toHaveAttribute("href", "https://www.homes.example/7");
  await userEvent.keyboard("{ArrowRight}");
  await expect.element(screen.getByRole("dialog", { name: "Image" })).toBeVisible();
  await expect.element(screen.getByRole("link")).not.toBeInTheDocument();
});

test("a video plays alone, and its download ends when the member leaves", async () => {
  const film = { type: "video", player: "file", url: "https://films.example/tour.mp4", title: "Tour" };
  const screen = await render(<Page items={[film, picture("Hall")]} />);
  await screen.getByRole("button", { name: "Open" }).click();
  const dialog = screen.getByRole("dialog", { name: "Tour" });
  await userEvent.keyboard("{ArrowRight}");
  await expect.element(dialog).not.toHaveTextContent("/ 2");
  const player = dialog.element().querySelector("video");
  expect(player).toHaveAttribute("src", film.url);
  expect(player).toHaveAttribute("preload", "none");
  await userEvent.keyboard("{Escape}");
  await expect.element(dialog).not.toBeInTheDocument();
  expect(player).not.toHaveAttribute("src");
});

test.each([
  [true, "Videos open on their own site from this window."],
  [false, "This video can't be played inside Zorv Qent."],
])("a video that can't play here says why (framed: %s)", async (framed, reason) => {
  const video = { type: "video", url: "https://films.example/1", embeddable: false };
  const screen = await render(<MediaLightbox items={[video]} framed={framed} onClose={() => {}} />);
  await expect.element(screen.getByRole("dialog", { name: "Video" })).toHaveTextContent(reason);
  await expect
    .element(screen.getByRole("link", { name: "Open on films.example" }))
    .toHaveAttribute("href", "https://films.example/1");
});
