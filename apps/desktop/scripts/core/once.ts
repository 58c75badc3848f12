const running = new Set<string>();

/** Whether the work of that name is under way: a button drawn meanwhile is drawn out of reach. */
export const isRunning = (name: string): boolean => running.has(name);

/**
 * Runs the work unless it runs already, and gives nothing then. A button that is drawn anew forgets that it was
 * pressed; this does not. What works on one record carries its id in the name.
 */
export async function once<T>(name: string, work: () => Promise<T>): Promise<T | undefined> {
  if (running.has(name)) return undefined;
  // Before the work begins: what it draws first shows the button out of reach already.
  running.add(name);
  try {
    return await work();
  } finally {
    running.delete(name);
  }
}
