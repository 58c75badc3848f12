/*
 * Gets a language model onto this computer and answers chats with it. prepare checks the disk,
 * downloads the build and the model, unpacks the build and starts the server; health and chat
 * start it too, but never download. Callers that come at the same time share one promise for the
 * setup and one for the start. Where no build exists for the platform, runtime is undefined:
 * prepare then refuses, while health and chat turn to a server the person runs already.
 */
import { chmod, mkdir } from "node:fs/promises";
import { totalmem } from "node:os";
import { join } from "node:path";
import type { PyxiPrepared, PyxiRunnerStatus, PyxiSetupInfo } from "../../../contracts/bridge";
import { messageOf } from "../errors";
import { localFetch } from "../local-fetch";
import { freeBytes } from "../updates/installation";
import { download, sizeOf, wrongDigest } from "./download";
import { MODELS, type ModelFile, type Profile, RUNTIMES, type RuntimeFile } from "./files";
import type { Chat, ModelHealth, ModelRunner } from "./model-runner";
import { ModelServer } from "./model-server";
import { askOwnServer, hasModel, OWN_MODEL, OWN_SERVER } from "./own-server";
import { unpack } from "./unpack";

const GIB = 2 ** 30;
const HEALTH_MS = 1800;

const RUNTIME_LABEL = "픽셈 실행기";
const MODEL_LABELS: Record<Profile, string> = { standard: "픽셈 표준 모델", lite: "픽셈 경량 모델" };

export interface RunnerOptions {
  /** Shared by every copy of the application on this computer. */
  rootDir: string;
  /**
   * Used for downloads, for the managed server and for the person's own one. Left out, the last of
   * these is asked through localFetch and the others through the global fetch.
   */
  fetchImpl?: typeof fetch;
  platform?: string;
  arch?: string;
  totalMemory?: number;
  onStatus?(status: PyxiRunnerStatus): void;
  runtimes?: typeof RUNTIMES;
  models?: typeof MODELS;
}

/** The language model on this computer: fetched once, then run by a server that only this process can ask. */
export class PyxiRunner implements ModelRunner {
  readonly profile: Profile;
  readonly model: ModelFile;
  /** Missing where no build exists: then a model server that the person runs already is asked. */
  readonly runtime: RuntimeFile | undefined;
  private readonly platform: string;
  private readonly fetch: typeof fetch;
  private readonly own;
  private readonly server: ModelServer;
  /**
   * Set only while a start is under way. It is cleared on failure as well, so that one failed
   * start does not decide all later ones.
   */
  private starting: Promise<void> | undefined;
  private preparing: Promise<PyxiPrepared> | undefined;

  constructor(private readonly options: RunnerOptions) {
    if (!options.rootDir) throw new Error("픽셈 공용 런너 위치가 필요합니다.");
    const { platform = process.platform, arch = process.arch, totalMemory = totalmem() } = options;
    this.platform = platform;
    this.fetch = options.fetchImpl ?? fetch;
    this.server = new ModelServer(this.fetch);
    this.own = { fetch: options.fetchImpl ?? localFetch, address: OWN_SERVER, model: OWN_MODEL };
    // The limit itself belongs to standard: 14 GiB gives standard, one byte less gives lite.
    this.profile = totalMemory >= 14 * GIB ? "standard" : "lite";
    this.model = (options.models ?? MODELS)[this.profile];
    // The key looks like win32-x64. A platform missing from the table gives undefined, and the
    // other methods branch on that.
    this.runtime = (options.runtimes ?? RUNTIMES)[`${platform}-${arch}`];
  }

  private get modelFile(): string {
    return join(this.options.rootDir, "models", this.model.name);
  }
  /**
   * Version and id are part of the path, so that a new build never mistakes the executable of an
   * older one for its own.
   */
  private folderOf({ version, id }: RuntimeFile): string {
    return join(this.options.rootDir, "runtime", version, id);
  }
  private executableOf(runtime: RuntimeFile): string {
    return join(this.folderOf(runtime), runtime.executable);
  }

  private setupInfo(runtime: RuntimeFile): PyxiSetupInfo {
    return {
      profile: this.profile,
      model: this.model.id,
      downloadBytes: runtime.bytes + this.model.bytes,
      installedBytes: runtime.unpackedBytes + this.model.bytes,
      sharedModel: true,
      requiresAdmin: false,
    };
  }

  /**
   * An arrow function in a field, because fetchFiles takes it off the instance and hands it to
   * download, where a method would lose its this.
   */
  private emit = (status: Omit<PyxiRunnerStatus, "tenant" | "profile">): void => {
    try {
      this.options.onStatus?.({ tenant: "kovarin", profile: this.profile, ...status });
    } catch {
      // A listener that fails must not stop the work.
    }
  };

  /** Sizes alone: reading gigabytes through at each start would take longer than the start. */
  private async filesReady(runtime: RuntimeFile): Promise<boolean> {
    const [executable, model] = await Promise.all([
      sizeOf(this.executableOf(runtime)),
      sizeOf(this.modelFile),
    ]);
    // The model must have its exact length. Of the executable only some content is asked, as the
    // known sizes are those of the archive and of everything unpacked.
    return executable > 0 && model === this.model.bytes;
  }

  /**
   * More than a look: with the files in place it starts the server if need be. Failures come back
   * in the error field, not as exceptions.
   */
  async health(): Promise<ModelHealth> {
    const { runtime } = this;
    if (!runtime) {
      // Three outcomes: true when the model is there, false when the server answers without it,
      // undefined when the question failed. Only the last leaves the model null.
      const found = await hasModel(this.own, HEALTH_MS).catch(() => undefined);
      return {
        ready: found === true,
        provider: "ollama-existing",
        model: found === undefined ? null : this.own.model,
        setupRequired: false,
        error: found ? null : "이 컴퓨터의 로컬 모델을 찾지 못했습니다.",
      };
    }
    const managed = { provider: "llama.cpp-managed", ...this.setupInfo(runtime) };
    if (!(await this.filesReady(runtime)))
      return { ...managed, ready: false, setupRequired: true, error: "첫 실행 준비가 필요합니다." };
    try {
      await this.ensureStarted();
      return { ...managed, ready: await this.server.isHealthy(), setupRequired: false, error: null };
    } catch (error) {
      return { ...managed, ready: false, setupRequired: false, error: messageOf(error) };
    }
  }

  /** One start at a time: whoever comes meanwhile shares its outcome. */
  async ensureStarted(): Promise<void> {
    if (!this.runtime) return;
    // No await stands between the test and the assignment, so two callers can never both begin a
    // start. If a second one comes while the first waits, it gets the same promise and the same
    // error.
    this.starting ??= this.start(this.runtime).finally(() => {
      this.starting = undefined;
    });
    return this.starting;
  }

  private async start(runtime: RuntimeFile): Promise<void> {
    // Runs before each managed chat, so a healthy server costs one check. One that has died falls
    // through to a new start, which is how a crash is mended.
    if (await this.server.isHealthy()) return;
    if (!(await this.filesReady(runtime))) throw new Error("픽셈 실행기와 모델 준비가 필요합니다.");
    await this.server.start({
      executable: this.executableOf(runtime),
      model: this.modelFile,
      cache: join(this.options.rootDir, "cache"),
    });
  }

  /** Never fails: what went wrong stands in the result. */
  async prepare(): Promise<PyxiPrepared> {
    const { runtime, platform } = this;
    if (!runtime)
      return {
        ok: false,
        error:
          platform === "win32"
            ? "Windows ARM은 아직 지원 준비 중입니다."
            : "이 플랫폼은 관리형 로컬 런너를 지원하지 않습니다.",
      };
    this.preparing ??= this.setUp(runtime).finally(() => {
      this.preparing = undefined;
    });
    return this.preparing;
  }

  private async setUp(runtime: RuntimeFile): Promise<PyxiPrepared> {
    const info = this.setupInfo(runtime);
    try {
      // Remembered before anything is fetched: "ready" is announced only after a real setup, and a
      // prepare that finds the files in place starts the server without a word to the listener.
      const complete = await this.filesReady(runtime);
      if (!complete) await this.fetchFiles(runtime);
      await this.ensureStarted();
      if (!complete) this.emit({ phase: "ready", ...info });
      return { ok: true, ready: true, ...info };
    } catch (error) {
      const message = messageOf(error);
      this.emit({ phase: "error", error: message });
      return { ok: false, ready: false, error: message, ...info };
    }
  }

  private async fetchFiles(runtime: RuntimeFile): Promise<void> {
    const { model, emit } = this;
    const { rootDir } = this.options;
    const modelLabel = MODEL_LABELS[this.profile];
    // A file without a digest could not be checked, so that not a byte of it is downloaded.
    if (!runtime.sha256) throw wrongDigest(RUNTIME_LABEL);
    if (!model.sha256) throw wrongDigest(modelLabel);
    const archive = join(rootDir, "downloads", runtime.name);
    // The archive counts beside its unpacked content, because both lie on the disk at once, and a
    // fifth is added. Sizes of 100, 300 and 600 MB make 1200 MB.
    const required = Math.ceil((runtime.bytes + runtime.unpackedBytes + model.bytes) * 1.2);
    // Comes before the "preparing" status, so that a lack of space shows up as an error alone.
    await this.checkDisk(required, [archive, this.modelFile]);
    emit({ phase: "preparing", ...this.setupInfo(runtime) });

    const downloading = { fetch: this.fetch, tell: emit };
    // Called even when only the model is missing; an archive that is already complete costs no
    // request.
    await download(runtime, archive, RUNTIME_LABEL, downloading);
    const executable = this.executableOf(runtime);
    // The executable stands for the whole folder. This holds only as long as unpack puts nothing
    // at this path before it has finished; otherwise an interrupted unpacking would pass for a
    // complete one.
    if (!(await sizeOf(executable))) {
      emit({ phase: "extracting", label: RUNTIME_LABEL });
      await unpack(archive, this.folderOf(runtime));
      // Makes the program executable, and for the owner alone. Windows has no such mode bits.
      if (this.platform !== "win32") await chmod(executable, 0o700);
    }
    await download(model, this.modelFile, modelLabel, downloading);
  }

  private async checkDisk(required: number, files: readonly string[]): Promise<void> {
    const { rootDir } = this.options;
    // The folder has to exist before its free space can be asked for.
    await mkdir(rootDir, { recursive: true });
    // What has come already takes its room: the rest must not be refused for it.
    const there = await Promise.all(files.flatMap((file) => [sizeOf(file), sizeOf(`${file}.part`)]));
    // With 5 GB free, 3 GB in the .part file and 7 GB required, the room is 8 GB and the download
    // may go on. Files that do not exist count as 0.
    const room = there.reduce((sum, size) => sum + size, freeBytes(rootDir));
    if (room < required)
      throw new Error(`픽셈 모델 준비에 ${(required / GIB).toFixed(1)}GB의 빈 공간이 필요합니다.`);
  }

  /**
   * numCtx reaches only the person's own server; the managed one gets a fixed limit of 1200 tokens
   * for the answer instead.
   */
  async chat({ messages, temperature = 0.4, numCtx }: Chat): Promise<string> {
    if (!this.runtime) return askOwnServer(this.own, { messages, temperature, numCtx });
    await this.ensureStarted();
    const response = await this.server.request("/v1/chat/completions", {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({
        model: this.model.id,
        messages,
        stream: false,
        temperature,
        max_tokens: 1200,
        ...(this.model.thinks && { chat_template_kwargs: { enable_thinking: false } }),
      }),
    });
    if (!response.ok) throw new Error(`픽셈 실행기 응답 오류(${response.status})`);
    const { choices } = (await response.json()) as { choices?: { message?: { content?: string } }[] };
    // An answer without choices or content becomes an empty string, not an error.
    return choices?.[0]?.message?.content?.trim() ?? "";
  }

  /**
   * Nothing here remembers the stop, so a later chat or health goes through the start again.
   */
  stop(): void {
    this.server.stop();
  }
}
