import { expect, test } from "vitest";
import { collectMediaRefs } from "./linked-files";

test("linked local files are collected in order", () => {
  const text = `For $5, see [a?](a?.txt), for $6 [the film][1] and [C](C:\\#work\\plan.md), [D](out/My report.pdf) in [out](out/).

\`[code](code.js)\` [web](https://x.y/a.pdf) [![picture](a.png)](b.png)

[1]: my%20film.mov
[1]: other.mov`;
  expect(collectMediaRefs(text)).toEqual([
    { path: "a?.txt", name: "a_.txt", linked: true },
    { path: "my%20film.mov", name: "my film.mov", linked: true },
    { path: "C:\\#work\\plan.md", name: "plan.md", linked: true },
    { path: "out/My report.pdf", name: "My report.pdf", linked: true },
  ]);
});

test("a file is still found next to a paragraph that is too long to parse, but not in it", () => {
  expect(collectMediaRefs(`${"[a](b.txt) ".repeat(2000)}\n\n[c](d.txt)`).map(({ path }) => path)).toEqual(["d.txt"]);
});
