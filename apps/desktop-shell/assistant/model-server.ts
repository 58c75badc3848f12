import { type ChildProcess, spawn } from "node:child_process";
import { randomBytes } from "node:crypto";
import { type AddressInfo, createServer } from "node:net";
import { dirname } from "node:path";
import { createInterface } from "node:readline";
import { setTimeout as wait } from "node:timers/promises";
import { listens } from "../listen";

const HOST = "127.0.0.1";
const HEALTH_MS = 1800;
const START_TRIES = 120;
const START_PAUSE = 500;
const SAID_KEPT = 4000;
const SAID_TOLD = 500;

interface Program {
  executable: string;
  model: string;
  /** Where it may keep files of its own. */
  cache: string;
}

async function findFreePort(): Promise<number> {
  const server = createServer();
  await listens(server, { port: 0, host: HOST });
  const { port } = server.address() as AddressInfo;
  await new Promise((done) => server.close(done));
  return port;
}

/** The program that holds the model in memory. Only this process knows the key that it answers to. */
export class ModelServer {
  private process: ChildProcess | undefined;
  /** Where it listens by its own word. Before that, another program may have taken the port. */
  private port = 0;
  private apiKey = "";

  constructor(private readonly fetch: typeof globalThis.fetch) {}

  request(path: string, { headers, ...init }: RequestInit = {}): Promise<Response> {
    return this.fetch(`http://${HOST}:${this.port}${path}`, {
      ...init,
      headers: { ...headers, Authorization: `Bearer ${this.apiKey}` },
    });
  }

  async isHealthy(): Promise<boolean> {
    const { process: server, port } = this;
    // Once it has ended, its port is anybody's.
    if (!port || server?.exitCode !== null || server.signalCode !== null) return false;
    try {
      const response = await this.request("/health", { signal: AbortSignal.timeout(HEALTH_MS) });
      await response.body?.cancel();
      return response.ok;
    } catch {
      return false;
    }
  }

  /** Takes the place of an earlier run, and resolves when the model is loaded. */
  async start({ executable, model, cache }: Program): Promise<void> {
    this.stop();
    const port = await findFreePort();
    const apiKey = randomBytes(24).toString("hex");
    const place = ["--model", model, "--host", HOST, "--port", String(port)];
    const settings = ["--ctx-size", "8192", "--parallel", "1", "--no-webui"];
    const server = spawn(executable, [...place, ...settings], {
      cwd: dirname(executable),
      windowsHide: true,
      stdio: ["ignore", "pipe", "pipe"],
      // Every account of the computer can read the arguments.
      env: { ...process.env, LLAMA_CACHE: cache, LLAMA_API_KEY: apiKey },
    });
    this.process = server;
    this.apiKey = apiKey;
    for (const input of [server.stdout, server.stderr])
      createInterface({ input }).on("line", (line) => {
        if (this.process === server && line.includes(`listening on http://${HOST}:${port}`)) this.port = port;
      });

    let said = "";
    server.stderr.setEncoding("utf8").on("data", (text: string) => {
      said = (said + text).slice(-SAID_KEPT);
    });
    // It holds gigabytes of memory, so it goes even when this process ends in a hurry.
    const end = () => void server.kill("SIGKILL");
    process.once("exit", end);
    const ended = () => {
      process.off("exit", end);
      if (this.process === server) this.process = undefined;
    };
    server.once("close", ended);
    server.on("error", (error) => {
      said += error.message;
      ended();
    });

    for (let tries = 0; tries < START_TRIES; tries++) {
      if (await this.isHealthy()) return;
      if (this.process !== server)
        throw new Error(`픽셈 실행기가 종료됐습니다. ${said.slice(-SAID_TOLD)}`.trim());
      await wait(START_PAUSE);
    }
    // It is left running: a slow disk may get there before the next question.
    throw new Error("픽셈 모델 시작 시간이 초과되었습니다.");
  }

  stop(): void {
    this.process?.kill("SIGKILL");
    this.process = undefined;
    this.port = 0;
    this.apiKey = "";
  }
}
