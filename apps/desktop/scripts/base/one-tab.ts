/**
 * Runs work in one tab of this browser at a time: the same person may have two, with the same things to send. Where the
 * browser has no locks, it runs at once.
 */
export const inOneTab = <T>(name: string, work: () => Promise<T>): Promise<T> =>
  navigator.locks ? (navigator.locks.request(name, work) as Promise<T>) : work();
