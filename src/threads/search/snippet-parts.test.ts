import { expect, test } from "vitest";
import { snippetParts } from "./snippet-parts";

test.each([
  ["text", "Green **tea** in the `garden`", "Green [tea] in the garden"],
  ["text", "See [our tea shop](https://a.example/b) or [this](c)", "See our [tea] shop or this"],
  ["text", "See [tea (1).pdf](out/tea (1).pdf) first", "See [tea] (1).pdf first"],
  ["text", "See [our tea](https://a.example/cut", "See our [tea]"],
  ["text", "It was a long way through the hills before tea\n\nwas served", "…the hills before [tea] was served"],
  ["text", `${"🍵".repeat(30)}tea`, `…${"🍵".repeat(24)}[tea]`],
  ["activity", "ls **/tea", "ls **/[tea]"],
] as const)("the %s snippet %j is shown as %j", (kind, snippet, shown) => {
  const { before, match, after } = snippetParts({ kind, snippet, matchStart: snippet.indexOf("tea"), matchLength: 3 });
  expect(`${before}[${match}]${after}`).toBe(shown);
});
