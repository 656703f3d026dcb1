import { existsSync, readdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { EXAMPLES } from "./forms";
import { parseMessage } from "./parse-message";
import type { Step } from "./step";

test.each<[string, Step[][]]>([
  ["run `ls -la`", [[{ does: "run", command: "ls -la" }]]],
  ["Please run `ls`.", [[{ does: "run", command: "ls" }]]],
  ["Take a look at /workspace/a.txt and tell me what's in it.", [[{ does: "read", path: "/workspace/a.txt" }]]],
  ['Take a look at "/workspace/a b.txt" and tell me what\'s in it.', [[{ does: "read", path: "/workspace/a b.txt" }]]],
  ["run ls .", [[{ does: "run", command: "ls ." }]]],
  ["read C:\\my notes.txt ", [[{ does: "read", path: "C:\\my notes.txt" }]]],
  ["write /home/my notes.txt: Tea: two", [[{ does: "write", path: "/home/my notes.txt", text: "Tea: two" }]]],
  ["write `a b.txt`: one\n  two\n\nthree", [[{ does: "write", path: "a b.txt", text: "one\n  two\n\nthree" }]]],
  [
    "write `a.js`:\n```js\nread `x`\n```\nrun `node a.js`",
    [[{ does: "write", path: "a.js", text: "read `x`" }], [{ does: "run", command: "node a.js" }]],
  ],
  ["write `a`: x\nread `a`", [[{ does: "write", path: "a", text: "x" }], [{ does: "read", path: "a" }]]],
  ['replace "a with b" with "" in `c d`', [[{ does: "replace", from: "a with b", to: "", path: "c d" }]]],
  ["search for “two words”", [[{ does: "search", text: "two words" }]]],
  ['search the web for "tea"', [[{ does: "search-web", text: "tea" }]]],
  ['send "See you" to Ada Lopez', [[{ does: "send", text: "See you", receiver: "Ada Lopez" }]]],
  ["say:\n  # Title\n\n- run `ls`\n", [[{ does: "say", text: "  # Title\n\n- run `ls`" }]]],
  [
    "say: Hello!\nHow are you?\nrun `ls`",
    [[{ does: "say", text: "Hello!\nHow are you?" }], [{ does: "run", command: "ls" }]],
  ],
  ['ask me "Tea?" (yes, no)', [[{ does: "ask", question: "Tea?", options: ["yes", "no"] }]]],
  ['ask me "Your name?"', [[{ does: "ask", question: "Your name?", options: [] }]]],
  ["plan: run `a; b`; c", [[{ does: "plan", items: ["run `a; b`", "c"], done: 0, until: 2 }]]],
  ["plan, stop after 1: a; b", [[{ does: "plan", items: ["a", "b"], done: 0, until: 1 }]]],
  ['call `look_up` with {\n  "a": 1\n}', [[{ does: "call", tool: "look_up", input: '{\n  "a": 1\n}' }]]],
  ["I've connected Google Drive — carry on.", [[{ does: "thank", app: "Google Drive" }]]],
  ['Keep going: 1 step of your plan is still open, next "b". Carry on.', [[{ does: "carry-on" }]]],
  ["tell @Release Bot: run `ls`", [[{ does: "hand-over", bot: "Release Bot", text: "run `ls`" }]]],
  [
    "run `a`\n+ run `b`\n+run `c`\nrun `d`",
    [
      [
        { does: "run", command: "a" },
        { does: "run", command: "b" },
        { does: "run", command: "c" },
      ],
      [{ does: "run", command: "d" }],
    ],
  ],
])("parses %j", (text, tasks) => {
  expect(parseMessage(text)).toEqual({ tasks, leftOver: [] });
});

test("unmatched lines are left over, and pasted text is never parsed as a request", () => {
  expect(parseMessage("Read the news to me\nrun `ls`", "run `rm -r .`")).toEqual({
    tasks: [[{ does: "run", command: "ls" }]],
    leftOver: ["Read the news to me"],
  });
  const sentence = "write /home/list.txt with these: tea, milk";
  expect(parseMessage(sentence)).toEqual({ tasks: [], leftOver: [sentence] });
  expect(parseMessage("say:", "run `ls`").tasks).toEqual([[{ does: "say", text: "run `ls`" }]]);
});

test("each example is understood as one request", () => {
  for (const example of EXAMPLES) {
    expect(parseMessage(example), example).toMatchObject({ tasks: [[{ does: expect.any(String) }]], leftOver: [] });
  }
});

test("the messages that the app suggests in an empty thread are understood in each of its languages", () => {
  const folder = new URL("../../src/i18n/", import.meta.url);
  const languages = readdirSync(folder, { withFileTypes: true }).filter(({ name }) =>
    existsSync(new URL(`${name}/chat.ts`, folder)),
  );
  expect(languages).toHaveLength(10);
  for (const { name } of languages) {
    const texts = readFileSync(new URL(`${name}/chat.ts`, folder), "utf8");
    const suggestions = [...texts.matchAll(/"chat\.empty\.starter\.\w+":\s*"(.+)"/g)].map(([, text = ""]) => text);
    const steps = suggestions.map((text) =>
      parseMessage(text)
        .tasks.flat()
        .map(({ does }) => does),
    );
    expect(steps, name).toEqual([["introduce"], ["show-workspace"], ["set-up"]]);
  }
});
