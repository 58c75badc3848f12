import { execFile } from "node:child_process";
import { readFile } from "node:fs/promises";
import { setTimeout as wait } from "node:timers/promises";

/** A connection inside this computer, by the port at its other end and the port at ours. */
interface Connection {
  port: number;
  from: number;
}

/** This process, as the system numbers it and its person. */
interface Self {
  pid: number;
  uid: number;
}

interface System {
  /** What it says about connections and programs. */
  look(port: number): Promise<string[]>;
  /** Whether the person or the system runs what has taken the connection. Undefined while nobody can be seen there. */
  isTrusted(told: readonly string[], connection: Connection, self: Self): boolean | undefined;
}

/** A tool that finds nothing may say so by failing. */
const say = (tool: string, ...args: string[]): Promise<string> =>
  new Promise((done) => {
    const options = { encoding: "latin1", windowsHide: true, maxBuffer: 2 ** 26 } as const;
    execFile(tool, args, options, (_, said) => done(said ?? ""));
  });

const hexadecimal = (port: number): string => port.toString(16).toUpperCase().padStart(4, "0");

export const SYSTEMS: Record<"linux" | "darwin" | "win32", System> = {
  linux: {
    look: () =>
      Promise.all(["tcp", "tcp6"].map((table) => readFile(`/proc/net/${table}`, "latin1").catch(() => ""))),
    isTrusted(tables, { port, from }, self) {
      const ends = `:${hexadecimal(port)} \\w+:${hexadecimal(from)}`;
      const row = new RegExp(`^ *\\d+: \\w+${ends} \\w+ \\S+ \\S+ \\w+ +(\\d+) +\\d+ +(\\d+)`, "gm");
      // Without an inode it still waits to be taken, and may seem to be the system's.
      const taken = [...tables.join("\n").matchAll(row)].filter(([, , inode]) => inode !== "0");
      if (!taken.length) return undefined;
      return taken.every(([, owner]) => {
        const uid = Number(owner);
        // The second range is for services whose account the system makes up as it starts them.
        return uid === self.uid || uid < 1000 || (uid >= 61184 && uid <= 65519);
      });
    },
  },

  darwin: {
    look: (port) =>
      Promise.all([
        say("lsof", "-nP", "-a", "-u", String(process.getuid?.()), `-iTCP:${port}`, "-Fn"),
        say("ps", "-axo", "uid="),
      ]),
    isTrusted([files = "", programs = ""], { port, from }, self) {
      if (new RegExp(`^n.*:${port}->.*:${from}$`, "m").test(files)) return true;
      // Files of other accounts are not shown. They are the system's, unless somebody else is at work here too.
      const accounts = (programs.match(/\d+/g) ?? []).map(Number);
      const people = new Set(accounts.filter((uid) => uid > 500 && uid < 2 ** 31));
      return (people.size === 1 && people.has(self.uid)) || undefined;
    },
  },

  win32: {
    look: () => Promise.all([say("netstat", "-ano"), say("tasklist", "/FO", "CSV", "/NH")]),
    isTrusted([connections = "", programs = ""], { port, from }, self) {
      const row = new RegExp(`^ *TCP +\\S+:${port} +\\S+:${from} .*?(\\d+)\\s*$`, "m");
      const pid = Number(row.exec(connections)?.[1]);
      const listed = programs.matchAll(/^"[^"]*","(\d+)","[^"]*","(\d+)"/gm);
      const sessions = new Map([...listed].map(([, program, session]) => [Number(program), Number(session)]));
      const own = sessions.get(self.pid);
      const session = sessions.get(pid);
      if (!pid || own === undefined || session === undefined) return undefined;
      // Everybody who is signed in has a session of their own, and the system's services have the first one.
      if ([...sessions.values()].every((one) => one === 0 || one === own)) return true;
      // Program 4 answers for whoever has entered an address with the system's own web server.
      return session === own || (session === 0 && pid !== 4);
    },
  },
};

const LONGEST_PAUSE = 4000;

/**
 * Whether the program at the other end is this person's own or a service of the system. Any account of the computer
 * can take a port first, and a program that listens may have changed by the time it is called: so what counts is who
 * has taken this one connection.
 */
export async function isTrusted(connection: Connection): Promise<boolean> {
  const { look, isTrusted: read } = SYSTEMS[process.platform as keyof typeof SYSTEMS] ?? SYSTEMS.linux;
  const self = { pid: process.pid, uid: process.getuid?.() ?? -1 };
  for (let pause = 5; pause < LONGEST_PAUSE; pause *= 2) {
    const answer = read(await look(connection.port), connection, self);
    if (answer !== undefined) return answer;
    await wait(pause);
  }
  return false;
}
