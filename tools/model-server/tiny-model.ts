import { writeFileSync } from "node:fs";

/**
 * A real language model of two megabytes. Its weights say only which word follows which, so it answers every question
 * with the same sentence.
 */
const ANSWER = ["네, ", "픽셈이 ", "준비됐어요."];

const SPECIAL = ["<unk>", "<s>", "</s>", "<|system|>", "<|user|>", "<|bot|>"];
const END = SPECIAL.indexOf("</s>");
const BOT = SPECIAL.indexOf("<|bot|>");
const BYTES = Array.from(
  { length: 256 },
  (_, byte) => `<0x${byte.toString(16).toUpperCase().padStart(2, "0")}>`,
);
const TOKENS = [...SPECIAL, ...BYTES, ...ANSWER.map((word) => word.replace(/ /g, "\u2581"))];
/** What kind of token each is: unknown 2, control 3, byte 6, word 1. */
const KINDS = [2, 3, 3, 3, 3, 3, ...BYTES.map(() => 6), ...ANSWER.map(() => 1)];

const ALIGNMENT = 32;
const aligned = (size: number): number => Math.ceil(size / ALIGNMENT) * ALIGNMENT;
const WIDTH = aligned(TOKENS.length);
const HIDDEN = 32;

const TYPE = { u32: 4, i32: 5, f32: 6, bool: 7, text: 8, list: 9 } as const;
type Field = readonly [
  name: string,
  type: Exclude<keyof typeof TYPE, "list">,
  value: number | string | readonly (number | string)[],
];

const u32 = (value: number): Buffer => {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32LE(value);
  return bytes;
};
const u64 = (value: number): Buffer => {
  const bytes = Buffer.alloc(8);
  bytes.writeBigUInt64LE(BigInt(value));
  return bytes;
};
const text = (value: string): Buffer => Buffer.concat([u64(Buffer.byteLength(value)), Buffer.from(value)]);

function bytesOf(type: Field[1], value: number | string): Buffer {
  if (type === "text") return text(String(value));
  if (type === "bool") return Buffer.from([Number(value)]);
  return type === "f32" ? Buffer.from(new Float32Array([Number(value)]).buffer) : u32(Number(value));
}

function written([name, type, value]: Field): Buffer {
  if (!Array.isArray(value))
    return Buffer.concat([text(name), u32(TYPE[type]), bytesOf(type, value as number | string)]);
  const head = [text(name), u32(TYPE.list), u32(TYPE[type]), u64(value.length)];
  return Buffer.concat([...head, ...value.map((one) => bytesOf(type, one))]);
}

const FIELDS: readonly Field[] = [
  ["general.architecture", "text", "llama"],
  ["general.name", "text", "tiny"],
  ["general.alignment", "u32", ALIGNMENT],
  ["llama.context_length", "u32", 8192],
  ["llama.embedding_length", "u32", WIDTH],
  ["llama.block_count", "u32", 1],
  ["llama.feed_forward_length", "u32", HIDDEN],
  ["llama.attention.head_count", "u32", WIDTH / 32],
  ["llama.attention.head_count_kv", "u32", WIDTH / 32],
  ["llama.attention.layer_norm_rms_epsilon", "f32", 1e-5],
  ["llama.rope.dimension_count", "u32", 32],
  ["llama.vocab_size", "u32", TOKENS.length],
  ["tokenizer.ggml.model", "text", "llama"],
  ["tokenizer.ggml.tokens", "text", TOKENS],
  ["tokenizer.ggml.scores", "f32", TOKENS.map(() => 0)],
  ["tokenizer.ggml.token_type", "i32", KINDS],
  ["tokenizer.ggml.bos_token_id", "u32", SPECIAL.indexOf("<s>")],
  ["tokenizer.ggml.eos_token_id", "u32", END],
  ["tokenizer.ggml.unknown_token_id", "u32", 0],
  ["tokenizer.ggml.add_bos_token", "bool", 1],
  ["tokenizer.ggml.add_space_prefix", "bool", 0],
  [
    "tokenizer.chat_template",
    "text",
    "{% for m in messages %}<|{{ 'system' if m.role == 'system' else 'user' }}|>{{ m.content }}{% endfor %}<|bot|>",
  ],
];

interface Tensor {
  size: readonly number[];
  values: Float32Array;
}
const zeros = (...size: number[]): Tensor => ({
  size,
  values: new Float32Array(size.reduce((product, side) => product * side)),
});
const ones = (length: number): Tensor => ({ size: [length], values: new Float32Array(length).fill(1) });

function tensors(): Record<string, Tensor> {
  const embedding = zeros(WIDTH, TOKENS.length);
  const output = zeros(WIDTH, TOKENS.length);
  for (const token of TOKENS.keys()) embedding.values[token * WIDTH + token] = 1;
  const sentence = [BOT, ...ANSWER.map((_, at) => SPECIAL.length + BYTES.length + at), END];
  for (const [at, token] of sentence.slice(1).entries())
    output.values[token * WIDTH + (sentence[at] ?? 0)] = 4;
  return {
    "token_embd.weight": embedding,
    "output_norm.weight": ones(WIDTH),
    "output.weight": output,
    "blk.0.attn_norm.weight": ones(WIDTH),
    "blk.0.attn_q.weight": zeros(WIDTH, WIDTH),
    "blk.0.attn_k.weight": zeros(WIDTH, WIDTH),
    "blk.0.attn_v.weight": zeros(WIDTH, WIDTH),
    "blk.0.attn_output.weight": zeros(WIDTH, WIDTH),
    "blk.0.ffn_norm.weight": ones(WIDTH),
    "blk.0.ffn_gate.weight": zeros(WIDTH, HIDDEN),
    "blk.0.ffn_up.weight": zeros(WIDTH, HIDDEN),
    "blk.0.ffn_down.weight": zeros(HIDDEN, WIDTH),
  };
}

export function writeTinyModel(file: string): void {
  const all = Object.entries(tensors());
  let offset = 0;
  const table = all.map(([name, { size, values }]) => {
    const entry = [text(name), u32(size.length), ...size.map(u64), u32(0), u64(offset)];
    offset += aligned(values.byteLength);
    return Buffer.concat(entry);
  });
  const counts = [u32(3), u64(all.length), u64(FIELDS.length)];
  const head = Buffer.concat([Buffer.from("GGUF"), ...counts, ...FIELDS.map(written), ...table]);
  const parts = [head, ...all.map(([, { values }]) => Buffer.from(values.buffer))];
  writeFileSync(
    file,
    Buffer.concat(parts.flatMap((part) => [part, Buffer.alloc(aligned(part.length) - part.length)])),
  );
}
