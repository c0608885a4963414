import type { FastifyReply } from "fastify";
import type { Content } from "./pictures";

/** A member's own file must never run as a page of ours. */
export const sendFile = (reply: FastifyReply, { bytes, mime }: Content) =>
  reply
    .header("Content-Type", mime)
    .header("X-Content-Type-Options", "nosniff")
    .header("Content-Security-Policy", "sandbox; default-src 'none'; img-src data:; style-src 'unsafe-inline'")
    .header("Cache-Control", "private, no-cache")
    .send(bytes);

/** The browser saves it under its name; "inline" only names it. */
export const saveAs = (reply: FastifyReply, name: string, disposition: "inline" | "attachment" = "attachment") =>
  reply.header("Content-Disposition", `${disposition}; filename*=UTF-8''${encodeURIComponent(name)}`);
