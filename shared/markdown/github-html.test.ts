import { micromark } from "micromark";
import { gfmHtml } from "micromark-extension-gfm";
import { expect, test } from "vitest";
import { githubHtml } from "./github-html";
import { githubSyntax } from "./github-syntax";
import { markdownToHtml } from "./markdown-to-html";

test("list items keep the numbers as written, and the HTML is otherwise unchanged", () => {
  const text = "3. a\n7. b\n\n   c\n\n- d\n- e\n  1. f\n  2. g\n\n1. h\n1. i";
  const html = micromark(text, githubHtml);
  expect(html).toMatch(/<ol start="3">\s*<li value="3">[\s\S]*<li value="7">/);
  const standard = micromark(text, { extensions: githubSyntax, htmlExtensions: [gfmHtml()] });
  expect(html.replace(/ value="\d+"/g, "")).toBe(standard);
});

test("a code block right below a list item's text keeps its lines", () => {
  expect(micromark("1. Test:\n   ```sh\n   npm ci\n\n   npm test\n   ```\n2. Done", githubHtml)).toContain(
    '<pre><code class="language-sh">npm ci\n\nnpm test\n</code></pre>',
  );
});

test('a line such as "[ERROR]: failed" is text, not a link definition', () => {
  expect(micromark("[ERROR]: failed", githubHtml)).toBe("<p>[ERROR]: failed</p>");
});

test("short table rows are as wide as the others, and a small hostile table does not become a huge page", () => {
  const tableOf = (columns: number, rows: number) =>
    micromark(`|${"a|".repeat(columns)}\n|${"-|".repeat(columns)}\n${"|b|\n".repeat(rows)}`, githubHtml);
  expect(tableOf(3, 1)).toMatch(/<tr>\s*<td>b<\/td>\s*<td colspan="2"><\/td>\s*<\/tr>/);
  expect(tableOf(2000, 2000).length).toBeLessThan(200_000);
});

test.each([
  ["`string | number` | `a || b`", ["<code>string | number</code>", "<code>a || b</code>"]],
  [String.raw`$\ln|x|$ | $\|v\|_2$`, [String.raw`$\ln|x|$`, String.raw`$\|v\|_2$`]],
  ["net_price ($) | gross_price ($)", ["net_price ($)", "gross_price ($)"]],
])(
  "bars in code and formulas do not split the cells of a table, and dollar signs do not join them: %j",
  (row, cells) => {
    const html = markdownToHtml(`| ${row} |\n|---|---|\n| ${row} |`);
    expect(html.match(/(?<=<t[hd]>).*(?=<\/t[hd]>)/g)).toEqual([...cells, ...cells]);
  },
);

test.each([
  ["- >90% is **new**\n- `a` >5", "<li>&gt;90% is <strong>new</strong></li>\n<li><code>a</code> &gt;5</li>"],
  [String.raw`**C:\me\** (C:\me\.ssh)`, String.raw`<strong>C:\me\</strong> (C:\me\.ssh)`],
  [String.raw`\\pc\it\_a, C:\\me\\_a, %TMP%\*.log, \*`, String.raw`\\pc\it\_a, C:\me\_a, %TMP%\*.log, *`],
  ['"C:\\me\\" is on C:\\\nor D:', "<p>&quot;C:\\me\\&quot; is on C:\\\nor D:</p>"],
  [String.raw`$f:\{a\}_1$`, String.raw`<p>$f:\{a\}_1$</p>`],
  ["打开 http://a.b:3000，然后", '<a href="http://a.b:3000">http://a.b:3000</a>，然后'],
  ["<script> runs.\n\n**Now**", "<p>&lt;script&gt; runs.</p>\n<p><strong>Now</strong></p>"],
])("shows comparisons, Windows paths and HTML tags as written, and ends links before CJK text: %j", (text, html) => {
  expect(markdownToHtml(text)).toContain(html);
});

test.each([
  [String.raw`$\{a\}$ has $5\%$, $x^*$ and $y^*$`, String.raw`<p>$\{a\}$ has $5\%$, $x^*$ and $y^*$</p>`],
  [String.raw`\(a\,b\), Dear \[Name\]`, String.raw`<p>\(a\,b\), Dear [Name]</p>`],
  ["$$\na \\\\\n+ b\n$$", "<p>$$<br />\na \\\\<br />\n+ b<br />\n$$</p>"],
  ["**$5** or **$10**, $A_B:$C_D *a*", "<p><strong>$5</strong> or <strong>$10</strong>, $A_B:$C_D <em>a</em></p>"],
  ["`\\(a_b\\)`\n\n    $x_1$", "<p><code>\\(a_b\\)</code></p>\n<pre><code>$x_1$\n</code></pre>"],
  ["[a](https://b.c/d_\\(e\\))", '<p><a href="https://b.c/d_(e)">a</a></p>'],
])("shows formulas as written, and leaves amounts, variables, code and links alone: %j", (text, html) => {
  expect(markdownToHtml(text)).toBe(html);
});
