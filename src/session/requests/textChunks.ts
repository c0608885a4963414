/** The text of a reply that streams in, piece by piece. Leaving the loop lets go of the connection. */
export async function* textChunks(reply: Response): AsyncGenerator<string, void, undefined> {
  const reader = reply.body?.getReader();
  if (!reader) return;
  const decoder = new TextDecoder();
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) return;
      yield decoder.decode(value, { stream: true });
    }
  } finally {
    reader.cancel().catch(() => {});
  }
}
