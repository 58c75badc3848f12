import type { ApiBackend } from "./api-adapter";
import { chatCommands } from "./commands-chat";
import { fileCommands } from "./commands-files";
import { publicCommands } from "./commands-public";
import { sendingCommands } from "./commands-sending";

/** What the company server does besides keeping records. */
export const commandsOf = (api: ApiBackend) => ({
  ...sendingCommands(api),
  ...chatCommands(api),
  ...publicCommands(api),
  ...fileCommands(api),
});

export type Commands = ReturnType<typeof commandsOf>;
