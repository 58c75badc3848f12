/**
 * What the assistant downloads at its first use. The company fills in the digests as it packages, and other addresses if
 * it keeps the files itself: a file without its digest is never downloaded.
 */
export interface PinnedFile {
  name: string;
  url: string;
  /** The exact size of the published file. */
  bytes: number;
  /** SHA-256 of the published file: 64 lower-case hexadecimal characters. */
  sha256: string;
}

/** What a company fills in, by the name of the published file. */
export type Pins = Readonly<Partial<Record<string, { url?: string | undefined; sha256: string }>>>;

export interface RuntimeFile extends PinnedFile {
  id: string;
  version: string;
  /** Inside the unpacked build. */
  executable: string;
  unpackedBytes: number;
}

export interface ModelFile extends PinnedFile {
  id: string;
  license: string;
  /** It would think at length before each answer, and an office computer has no time for that. */
  thinks?: boolean;
}

export type Profile = "lite" | "standard";

const VERSION = "b10235";
const RELEASE = `https://github.com/ggml-org/llama.cpp/releases/download/${VERSION}`;
const MODEL_HOST = "https://huggingface.co/Qwen";

const runtime = (file: Omit<RuntimeFile, "url" | "version">): RuntimeFile => ({
  version: VERSION,
  url: `${RELEASE}/${file.name}`,
  ...file,
});

const model = (repository: string, file: Omit<ModelFile, "url" | "license">): ModelFile => ({
  license: "Apache-2.0",
  url: `${MODEL_HOST}/${repository}/resolve/main/${file.name}?download=true`,
  ...file,
});

/** The builds of the model server, by system and processor. */
export const RUNTIMES: Readonly<Partial<Record<string, RuntimeFile>>> = {
  "win32-x64": runtime({
    id: "win-cpu-x64",
    name: `llama-${VERSION}-bin-win-cpu-x64.zip`,
    executable: "llama-server.exe",
    bytes: 18_376_611,
    unpackedBytes: 47_031_136,
    sha256: "",
  }),
  "darwin-arm64": runtime({
    id: "macos-arm64",
    name: `llama-${VERSION}-bin-macos-arm64.tar.gz`,
    executable: `llama-${VERSION}/llama-server`,
    bytes: 10_967_618,
    unpackedBytes: 52_000_000,
    sha256: "",
  }),
  "darwin-x64": runtime({
    id: "macos-x64",
    name: `llama-${VERSION}-bin-macos-x64.tar.gz`,
    executable: `llama-${VERSION}/llama-server`,
    bytes: 11_236_831,
    unpackedBytes: 54_000_000,
    sha256: "",
  }),
};

export const MODELS: Readonly<Record<Profile, ModelFile>> = {
  lite: model("Qwen2.5-1.5B-Instruct-GGUF", {
    id: "qwen2.5-1.5b-instruct-q4_k_m",
    name: "qwen2.5-1.5b-instruct-q4_k_m.gguf",
    bytes: 1_117_320_736,
    sha256: "",
  }),
  standard: model("Qwen3-4B-GGUF", {
    id: "qwen3-4b-q4_k_m",
    name: "Qwen3-4B-Q4_K_M.gguf",
    bytes: 2_497_280_256,
    sha256: "",
    thinks: true,
  }),
};

/** A table of files with what the company has filled in. */
export function withPins<Files extends object>(files: Files, pins: Pins): Files {
  const filled = Object.entries(files).map(([key, file]: [string, PinnedFile]) => {
    const { url = file.url, sha256 = file.sha256 } = pins[file.name] ?? {};
    return [key, { ...file, url, sha256 }];
  });
  return Object.fromEntries(filled);
}

/**
 * The Ed25519 public key of whoever issues the rules, as the base64 line of its PEM block. Without it no rules
 * are taken.
 */
export const RULES_KEY = "";
