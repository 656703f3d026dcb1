import { expect, test } from "vitest";
import { parseRecipe } from "./recipe";

const WRITER = { key: "writer", name: "Writer" };
const packageOf = (fields: object) => ({
  format: "opennibb.package",
  version: 1,
  package: { id: "desk", name: "Desk", agents: [WRITER], ...fields },
});

const markdown = (frontMatter: string) => `---\n${frontMatter}\n---\nFor people.\n`;
const YAML = "tessary: 1\nid: desk\nname: Desk\nagents:\n  - key: ' writer '\n    name: Writer";
const ALIASES = Array.from({ length: 9 }, (_, level) => {
  const content = level === 0 ? "x" : `*a${level - 1}`;
  return `a${level}: &a${level} [${Array(10).fill(content).join(", ")}]`;
}).join("\n");

test.each([
  ["Markdown", markdown(YAML)],
  ["a byte-order mark, CRLF and no text below", `\uFEFF---\n${YAML}\n---`.replaceAll("\n", "\r\n")],
])("reads a recipe written as %s", (_, text) => {
  expect(parseRecipe(text)).toMatchObject({ id: "desk", agents: [WRITER] });
});

test("drops unknown keys and bodies, and fills in an empty list of apps", () => {
  const agents = [{ ...WRITER, appearance: { color: "teal", mascotBody: "dodecahedron" }, secret: 1 }];
  const recipe = parseRecipe(packageOf({ agents, requirements: {}, extra: 1 }));
  expect(JSON.parse(JSON.stringify(recipe))).toEqual({
    ...{ id: "desk", name: "Desk", requirements: { apps: [] } },
    agents: [{ ...WRITER, appearance: { color: "teal" } }],
  });
});

const MANY_KEYS = Array.from({ length: 5000 }, (_, index) => `k${index}: 1`).join("\n");

const room = { key: "r", name: "Room", members: ["writer", "ghost"] };
const routine = { key: "r", name: "R", agent: "writer", prompt: "Go" };
const invalid = "This recipe is invalid — ";

test.each([
  ["--- \ntessary: 1\n---\n", "This Markdown is missing its recipe frontmatter."],
  [markdown("a: [1"), "This recipe has invalid YAML frontmatter."],
  [markdown(`tessary: 1\n${ALIASES}`), "This recipe has invalid YAML frontmatter."],
  [markdown(`tessary: 1\n${MANY_KEYS}`), "This recipe has invalid YAML frontmatter."],
  [markdown("- a"), "This Markdown is missing its recipe."],
  [markdown('tessary: "1"'), "This recipe format version is not supported."],
  [markdown(`tessary: 1\nname: ${"é".repeat(300_000)}`), "This recipe is too large."],
  [{}, "This is not a bot recipe."],
  [{ ...packageOf({}), version: 2 }, "Recipe version 2 is not supported."],
  [{ format: "opennibb.backup" }, "Backups from the self-hosted app can't be restored on Orvane."],
  [packageOf({ agents: [{ ...WRITER, key: "Writer" }] }), `${invalid}agents.0.key: must be a lowercase key.`],
  [packageOf({ agents: [WRITER, WRITER] }), `${invalid}agents: two bots share a key.`],
  [packageOf({ agents: [] }), `${invalid}agents: `],
  [packageOf({ rooms: [room] }), `${invalid}rooms.0.members.1: names an unknown bot "ghost".`],
  [packageOf({ agents: [{ ...WRITER, playbooks: ["x"] }] }), `agents.0.playbooks.0: names an unknown playbook "x".`],
  [packageOf({ routines: [{ ...routine, schedule: { type: "daily", time: "24:00" } }] }), "must be HH:MM"],
  [packageOf({ routines: [{ ...routine, schedule: { type: "interval", everyMinutes: 10 } }] }), "everyMinutes: "],
])("an invalid recipe is refused, case %#", (input, refusal) => {
  expect(() => parseRecipe(input)).toThrow(refusal);
});
