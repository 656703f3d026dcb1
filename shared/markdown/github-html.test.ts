import { micromark } from "micromark";
import { gfmHtml } from "micromark-extension-gfm";
import { expect, test } from "vitest";
import { githubHtml } from "./github-html";
import { githubSyntax } from "./github-syntax";

test("list items keep the numbers as written, and the HTML is otherwise unchanged", () => {
  const text = "3. a\n7. b\n\n   c\n\n- d\n- e\n  1. f\n  2. g\n\n1. h\n1. i";
  const html = micromark(text, githubHtml);
  expect(html).toMatch(/<ol start="3">\s*<li value="3">[\s\S]*<li value="7">/);
  const standard = micromark(text, { extensions: githubSyntax, htmlExtensions: [gfmHtml()] });
  expect(html.replace(/ value="\d+"/g, "")).toBe(standard);
});

test('a line such as "[ERROR]: failed" is text, not a link definition', () => {
  expect(micromark("[ERROR]: failed", githubHtml)).toBe("<p>[ERROR]: failed</p>");
});
