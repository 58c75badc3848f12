import { spawn } from "node:child_process";

/** Some openers run as long as the browser does: one that has not failed by then has taken the address. */
const ACCEPTED_AFTER = 8000;

const openers: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
  darwin: ["open"],
  win32: ["rundll32", "url.dll,FileProtocolHandler"],
};

/** Hands an address to the system. It is an argument of its own, so nothing in it is read as a command. */
export function openOutside(address: string): Promise<void> {
  const [command, ...first] = openers[process.platform] ?? ["xdg-open"];
  return new Promise((accepted, failed) => {
    const opener = spawn(command, [...first, new URL(address).href], { stdio: "ignore", detached: true });
    const patience = setTimeout(accepted, ACCEPTED_AFTER).unref();
    opener.once("error", failed);
    opener.once("exit", (code) => {
      clearTimeout(patience);
      if (code === 0) accepted();
      else failed(new Error(`${command} ended with ${code}`));
    });
    opener.unref();
  });
}
