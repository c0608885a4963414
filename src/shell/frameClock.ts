/** Runs as a worker: its clock keeps time while another tab is in front, when the page's own hardly moves. */
addEventListener("message", ({ data }: MessageEvent<number>) => {
  setTimeout(() => postMessage(null), data);
});
