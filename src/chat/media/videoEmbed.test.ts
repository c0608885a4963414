import { expect, test } from "vitest";
import { hostLabel, safeHttpsUrl } from "./publicWebAddress";
import { videoEmbed } from "./videoEmbed";

test.each([
  [" https://a.b/c ", "https://a.b/c"],
  ["HTTPS://WWW.News.example", "https://www.news.example/"],
  [`https://a.b/${"c".repeat(2036)}`, `https://a.b/${"c".repeat(2036)}`],
  [`https://a.b/${"c".repeat(2037)}`, null],
  ["http://a.b/x", null],
  ["//a.b/x", null],
  ["https://192.168.1.10/x", null],
  ["https://8.8.8.8/x", null],
  ["https://134744072/x", null],
  ["https://[::1]/x", null],
  ["https://[2606:4700::1111]/x", null],
  ["https://intranet/x", null],
  ["https://intranet./x", null],
  ["https://printer.local/x", null],
  ["https://printer.lan./x", null],
  ["https://me@a.b/x", null],
  ["https://me:word@a.b/x", null],
  ["", null],
  [null, null],
])("%s may be used as %s", (address, expected) => {
  expect(safeHttpsUrl(address)).toBe(expected);
});

test("a site is named without its www", () => {
  expect(hostLabel("https://www.news.example/a")).toBe("news.example");
  expect(hostLabel("news")).toBe("");
});

const video = (more: object) => ({ type: "video", ...more });
const youtube = video({ player: "youtube", video_id: "a-B_4567890" });
const file = video({ player: "file", url: "https://films.example/Tour.WEBM?s=1" });

test.each([
  [youtube, "https://www.youtube-nocookie.com/embed/a-B_4567890?rel=0"],
  [{ ...youtube, video_id: "a-B_456789" }, undefined],
  [{ ...youtube, link_out: true }, undefined],
  [{ ...youtube, embeddable: false }, undefined],
  [{ ...youtube, type: "image" }, undefined],
  [video({ player: "vimeo", video_id: "123456789012" }), "https://player.vimeo.com/video/123456789012?dnt=1"],
  [video({ player: "vimeo", video_id: "12a" }), undefined],
  [file, "https://films.example/Tour.WEBM?s=1"],
  [{ ...file, content_type: "Video/MP4", url: "https://films.example/1" }, "https://films.example/1"],
  [{ ...file, content_type: "video/quicktime" }, undefined],
  [{ ...file, url: "https://films.example/tour.mov" }, undefined],
  [{ ...file, url: "http://films.example/tour.mp4" }, undefined],
  [video({ player: "other", url: "https://films.example/tour.mp4" }), undefined],
  [null, undefined],
])("%j plays here from %s", (record, src) => {
  expect(videoEmbed(record, false)?.src).toBe(src);
  expect(videoEmbed(record, true)).toBeNull();
});
