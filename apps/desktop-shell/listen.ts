import type { ListenOptions, Server } from "node:net";

/** Whether the server listens there now. False when somebody else does. */
export const listens = (server: Server, where: ListenOptions): Promise<boolean> =>
  new Promise((done, failed) => {
    const refused = (error: NodeJS.ErrnoException) =>
      error.code === "EADDRINUSE" ? done(false) : failed(error);
    server.once("error", refused);
    server.listen(where, () => {
      server.off("error", refused);
      done(true);
    });
  });
