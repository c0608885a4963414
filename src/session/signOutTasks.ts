/** The session that is ending. Its token is no longer stored when a task gets to wait for something. */
export interface EndingSession {
  apiBase: string;
  token: string;
}

export type SignOutTask = (session: EndingSession) => void | Promise<void>;

const tasks = new Set<SignOutTask>();

/** Lets a domain take part in signing out. Call it at start: a task in a chunk not yet loaded is missing. */
export function addSignOutTask(task: SignOutTask): () => void {
  tasks.add(task);
  return () => {
    tasks.delete(task);
  };
}

/** Starts every task and waits for none: the page is about to leave. */
export function startSignOutTasks(session: EndingSession): void {
  for (const task of tasks) {
    // An async function turns whatever a task throws into a failure that nobody waits for.
    const run = async () => task(session);
    run().catch(() => {});
  }
}
