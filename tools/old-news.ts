import { readdirSync, readFileSync, statSync } from "node:fs";
import { parseAst } from "vite";

interface Node {
  type: string;
  start: number;
  [key: string]: unknown;
}
const isNode = (value: unknown): value is Node => typeof Object(value).type === "string";
const partsOf = (node: Node): Node[] => Object.values(node).flat().filter(isNode);
const within = (node: Node): Node[] => [node, ...partsOf(node).flatMap(within)];
const nameOf = (node: unknown): string =>
  isNode(node) ? String(node.name ?? nameOf(node.property ?? node.key)) : "";

const isEdit = (node: Node) => node.type === "ArrowFunctionExpression";

for (const file of readdirSync("apps/desktop/scripts", { recursive: true, encoding: "utf8" })
  .filter((f) => /.ts$/.test(f) && !/.test.ts$/.test(f))
  .map((f) => `apps/desktop/scripts/${f}`)
  .filter((f) => statSync(f).isFile())) {
  const code = readFileSync(file, "utf8");
  const program = parseAst(code, { lang: "ts" }) as unknown as Node;
  for (const top of partsOf(program)) {
    const all = within(top);
    const calls = all.filter((n) => n.type === "CallExpression" && /^change/.test(nameOf(n.callee)));
    const edits = new Set<Node>();
    for (const call of calls)
      for (const arg of call.arguments as Node[]) {
        if (isEdit(arg)) edits.add(arg);
        const held =
          arg.type === "Identifier" &&
          all.find((n) => n.type === "VariableDeclarator" && nameOf(n.id) === arg.name);
        if (held && isNode(held.init) && isEdit(held.init)) edits.add(held.init);
      }
    for (const edit of edits) {
      const [param] = edit.params as Node[];
      const record = nameOf(param);
      if (!record) continue;
      const inside = within(edit);
      const rootOf = (n: Node): Node | undefined => {
        let at: Node = n;
        let last: Node | undefined;
        while (at.type === "MemberExpression") {
          last = at;
          at = at.object as Node;
        }
        return at.type === "Identifier" && at.name === record ? last : undefined;
      };
      const written = new Set<string>();
      for (const n of inside) {
        if (n.type === "AssignmentExpression" && isNode(n.left) && n.left.type === "MemberExpression") {
          const r = rootOf(n.left);
          if (r) written.add(nameOf(r.property));
        }
        if (n.type === "CallExpression" && nameOf(n.callee) === "assign") {
          const [to, ...from] = n.arguments as Node[];
          if (nameOf(to) === record)
            for (const f of from)
              if (f.type === "ObjectExpression")
                for (const p of f.properties as Node[]) written.add(nameOf(p.key));
        }
      }
      const others = new Set([...edits].flatMap(within));
      const reads = all
        .filter((n) => !others.has(n))
        .filter((n) => n.type === "MemberExpression" && written.has(nameOf(n.property)));
      const patterns = all
        .filter((n) => !others.has(n) && n.type === "ObjectPattern")
        .flatMap((n) => (n.properties as Node[]).filter((p) => written.has(nameOf(p.key))));
      if (reads.length + patterns.length) {
        const line = code.slice(0, edit.start).split("\n").length;
        console.log(
          `${file}:${line} ${[...reads, ...patterns].map((n) => code.slice(n.start, n.end as number)).join(" | ")}`,
        );
      }
    }
  }
}
