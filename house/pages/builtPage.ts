import sirv from "sirv";
import type { PageHandler } from "../server";

/**
 * Serves a built page from its folder, read at each request: what a new build takes away is missing at once, as it is
 * after a deployment. A path without a file gets the page itself, but never in place of a missing part of it.
 */
export function builtPage(folder: string): PageHandler {
  const serve = sirv(folder, {
    dev: true,
    etag: true,
    single: true,
    ignores: ["^/assets/"],
    setHeaders: (response, path) => {
      // The names of these files change with their content; everything else is asked for again.
      if (path.startsWith("/assets/")) response.setHeader("Cache-Control", "public, max-age=31536000, immutable");
    },
  });
  return (request, response) => serve(request, response);
}
