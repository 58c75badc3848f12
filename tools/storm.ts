import { parseArgs } from "node:util";
import { PROTECTIONS, storyWithout } from "./storm/protections";
import { tellStory } from "./storm/story";

/**
 * `npm run storm -- --seeds 5000` tells so many stories and names those in which work got lost.
 * `npm run storm -- --seed 17` tells one of them line by line, with `GETS=1` also what was read.
 * `npm run storm -- --without a` takes each protection out alone whose name has that in it, and has to lose something.
 */
const { values } = parseArgs({
  options: {
    seeds: { type: "string", default: "1000" },
    from: { type: "string", default: "1" },
    seed: { type: "string" },
    first: { type: "boolean" },
    without: { type: "string" },
  },
});

if (values.seed) {
  const { lines, objections } = await tellStory(Number(values.seed));
  console.log([...lines, "", ...objections.map((text) => `✗ ${text}`)].join("\n"));
  process.exit(objections.length ? 1 : 0);
}

if (values.without !== undefined) {
  const asked = PROTECTIONS.filter(({ what }) => what.includes(values.without ?? ""));
  for (const protection of asked) {
    const found = storyWithout(protection, Number(values.seeds) * (protection.rare ? 10 : 1));
    if (!found) process.exitCode = 1;
    console.log(`${found ? "ok  " : "BAD "} without "${protection.what}": ${found ?? "nothing lost"}`);
  }
  process.exit();
}

const [first, count] = [Number(values.from), Number(values.seeds)];
// Computers without room for copies belong to the stories, and their pages warn of it each time.
console.warn = () => {};
let bad = 0;
for (let seed = first; seed < first + count; seed++) {
  const { objections } = await tellStory(seed);
  if (!objections.length) continue;
  bad++;
  console.log(`seed ${seed}: ${objections[0]}${objections.length > 1 ? ` (+${objections.length - 1})` : ""}`);
  if (values.first) process.exit(1);
}
console.log(bad ? `${bad} of ${count} stories lost something` : `${count} stories, nothing lost`);
process.exit(bad ? 1 : 0);
