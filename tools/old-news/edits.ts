import { parseAst } from "vite";

/**
 * Names each edit that writes a field of which the code around it has read what stands there:
 *
 *     if (brand.stage === "new") change("crm", id, (one) => { one.stage = "contacted"; });
 *
 * The page may be hours old, and a colleague further on. The condition belongs into the edit, which is then given to
 * `conclude` (see apps/desktop/scripts/core/records/save.ts).
 */
interface Node {
  type: string;
  start: number;
  end: number;
  [part: string]: unknown;
}

const isNode = (value: unknown): value is Node => typeof Object(value).type === "string";
const partsOf = (node: Node): Node[] => Object.values(node).flat().filter(isNode);
const within = (node: Node, skips: (part: Node) => boolean = () => false): Node[] =>
  skips(node) ? [] : [node, ...partsOf(node).flatMap((part) => within(part, skips))];
const nameOf = (node: unknown): string =>
  isNode(node) ? String(node.name ?? nameOf(node.property ?? node.key)) : "";
const listOf = (value: unknown): Node[] => [value].flat().filter(isNode);

/** A comparison with what is about to be written asks whether there is anything to do, and a question shows what it reads. */
function isHarmless(node: Node): boolean {
  if (node.type === "CallExpression") return /^(ask|pick|search)/.test(nameOf(node.callee));
  if (node.type !== "BinaryExpression") return node.type === "ArrowFunctionExpression";
  return (
    /^[!=]==$/.test(String(node.operator)) &&
    ![node.left, node.right].some((side) => Object(side).type === "Literal")
  );
}

/** A name that stands for something outside, not one behind a point or before a colon. */
const isVariable = (node: Node, up: Node | undefined): boolean =>
  node.type === "Identifier" &&
  (up?.property !== node || !!up.computed) &&
  (up?.key !== node || !!up.shorthand);

const EXITS = ["ReturnStatement", "ContinueStatement"];
const exits = ({ type, body }: Node): boolean =>
  EXITS.includes(type) || (type === "BlockStatement" && EXITS.includes(listOf(body).at(-1)?.type ?? ""));

/** What decides whether a part of the code is reached: the conditions around it, and those that leave before it. */
function conditionsOf(part: Node, above: ReadonlyMap<Node, Node>): Node[] {
  const found: Node[] = [];
  for (let at = part, up = above.get(at); up; at = up, up = above.get(at)) {
    if (up.test !== at) found.push(...listOf(up.test));
    if (up.type === "LogicalExpression" && up.right === at) found.push(...listOf(up.left));
    if (up.type !== "BlockStatement") continue;
    const before = listOf(up.body).filter(({ type, start }) => type === "IfStatement" && start < at.start);
    found.push(
      ...before.filter(({ consequent }) => exits(consequent as Node)).flatMap(({ test }) => listOf(test)),
    );
  }
  return found;
}

/** The fields that an edit writes in the record it is given. */
function writtenBy(edit: Node): Set<string> {
  const record = nameOf(listOf(edit.params)[0]);
  const fields = within(edit).flatMap((node) => {
    const { left, callee } = node;
    if (isNode(left) && node.type === "AssignmentExpression" && nameOf(left.object) === record)
      return nameOf(left);
    const [to, ...from] = nameOf(callee) === "assign" ? listOf(node.arguments) : [];
    return nameOf(to) === record ? from.flatMap(({ properties }) => listOf(properties).map(nameOf)) : [];
  });
  return new Set(record ? fields : []);
}

/** The calls that such an edit is given to. */
export function faultsIn(code: string): Node[] {
  const all = within(parseAst(code, { lang: "ts" }) as unknown as Node);
  const above = new Map(all.flatMap((node) => partsOf(node).map((part) => [part, node] as const)));
  const topOf = (node: Node): Node => {
    const up = above.get(node);
    return !up || up.type === "Program" ? node : topOf(up);
  };
  return all.filter((call) => {
    if (call.type !== "CallExpression" || !/^change(?!All|Each|Many)/.test(nameOf(call.callee))) return false;
    const top = within(topOf(call));
    // Whoever has just read them again knows what the records say.
    if (top.some(({ callee }) => /^(readAgain|readAnew)$/.test(nameOf(callee)))) return false;
    const variables = top.filter(({ type }) => type === "VariableDeclarator");
    const functions = listOf(call.arguments).map((given) =>
      given.type === "Identifier" ? variables.find(({ id }) => nameOf(id) === given.name)?.init : given,
    );
    const edit = functions.find((one): one is Node => Object(one).type === "ArrowFunctionExpression");
    // One more name behind it is `conclude`, or what its person was shown.
    if (!edit || listOf(call.arguments)[functions.indexOf(edit) + 1]?.type === "Identifier") return false;

    const written = writtenBy(edit);
    const namesIn = (parts: readonly Node[]): Set<string> =>
      new Set(parts.filter((one) => isVariable(one, above.get(one))).map(nameOf));
    const madeFrom = (names: ReadonlySet<string>): Node[] =>
      variables.filter(({ id }) => names.has(nameOf(id))).flatMap((one) => within(one, isHarmless));
    const conditions = conditionsOf(call, above).flatMap((one) => within(one, isHarmless));
    const deciding = namesIn(conditions);
    // `const { stage } = brand` reads a field as well.
    const isTaken = ({ type, key, value }: Node): boolean =>
      type === "Property" && written.has(nameOf(key)) && deciding.has(nameOf(value));
    // A value that is handed on was typed or chosen; one that was worked out has been concluded.
    const workedOut = madeFrom(namesIn(within(edit))).filter(({ type }) => type === "CallExpression");
    return (
      top.some((one) => isTaken(one) && above.get(one)?.type === "ObjectPattern") ||
      [...conditions, ...madeFrom(deciding), ...workedOut.flatMap((one) => listOf(one.arguments))].some(
        (one) => one.type === "MemberExpression" && !one.computed && written.has(nameOf(one)),
      )
    );
  });
}
