import { expect, test } from "vitest";
import { separateNestedFences } from "./nested-fences";

test.each([
  { name: "blocks in a row", text: "```js\na\n```\n\n```\nb\n```\n```css\nc\n```" },
  { name: "a block without its last fence", text: "```sh\na\n\n```js\nb\n```\nc\n```py\nd\n```\ne" },
  { name: "fences of the right length", text: "````md\n```js\na\n```\n````" },
  {
    name: "examples in a comment",
    text: "```ts\n/**\n * ```ts\n * a\n * ```\n * or\n * ```\n * b\n * ```\n */\n```\nc",
  },
  { name: "short Markdown examples", text: "```md\n# a\n```\nb\n```md\n- c\n\n```\n\nd\n```\ne\n```" },
  { name: "a file name or a sentence behind a fence", text: "```js title=a\na\n```\n``` js\nb\n``` and so on\n```" },
])("$name are left unchanged", ({ text }) => expect(separateNestedFences(text)).toBe(text));
