import { S } from "./store";

const running = new Set<string>();

const nameOf = (name: string): string => `${S.me} ${name}`;

/** Whether the work of that name is under way: a button drawn meanwhile is drawn out of reach. */
export const isRunning = (name: string): boolean => running.has(nameOf(name));

/**
 * Runs the work unless it runs already, and gives nothing then. A button that is drawn anew forgets that it was
 * pressed; this does not. What works on one record carries its id in the name.
 */
export async function once<T>(name: string, work: () => Promise<T>): Promise<T | undefined> {
  const own = nameOf(name);
  if (running.has(own)) return undefined;
  // Before the work begins: what it draws first shows the button out of reach already.
  running.add(own);
  try {
    return await work();
  } finally {
    running.delete(own);
  }
}
