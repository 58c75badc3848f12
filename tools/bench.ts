/** Runs the measurements of `tools/bench/`, or the ones named: `npm run bench [name …]`. */
import { readdirSync } from "node:fs";

export interface Measurement {
  /** What was measured, in words. */
  name: string;
  value: number;
  /** The greatest value that is still good. */
  limit: number;
  unit?: string;
}

const folder = new URL("bench/", import.meta.url);
const asked = process.argv.slice(2);
const files = readdirSync(folder).filter((file) => file.endsWith(".ts"));

for (const file of files.sort()) {
  if (asked.length && !asked.includes(file.replace(/\.ts$/, ""))) continue;
  const { measure } = (await import(new URL(file, folder).href)) as {
    measure(): Promise<Measurement[]> | AsyncIterable<Measurement>;
  };
  // One by one where they take minutes.
  for await (const { name, value, limit, unit = "" } of await measure()) {
    const good = value <= limit;
    if (!good) process.exitCode = 1;
    console.log(`${good ? "ok  " : "SLOW"} ${name}: ${value.toFixed(2)}${unit} (at most ${limit}${unit})`);
  }
}
