import { resolve } from "node:path";

/** The last task of each path that has work, settled without a failure. */
const lastTasks = new Map<string, Promise<void>>();

/** Runs a task when the path's earlier tasks have ended, however they ended. */
export function queueFileTask<T>(path: string, task: () => Promise<T>): Promise<T> {
  const key = resolve(path);
  const previous = lastTasks.get(key);
  const running = previous ? previous.then(task) : task();
  const ended = running
    .then(
      () => {},
      () => {},
    )
    .then(() => {
      if (lastTasks.get(key) === ended) lastTasks.delete(key);
    });
  lastTasks.set(key, ended);
  return running;
}

/** Waits for all queued work, so that the program doesn't end in the middle of it. */
export async function drainFileTasks(): Promise<void> {
  while (lastTasks.size > 0) await Promise.all(lastTasks.values());
}
