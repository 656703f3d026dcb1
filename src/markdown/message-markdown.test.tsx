import type { ReactNode } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { SAMPLE_REPLIES } from "@/lib/samples/sample-replies";
import { MessageMarkdown } from "./message-markdown";
import { createMarkdownRenderer } from "./render/markdown-renderer";
import { joinParts, renderBlocks } from "./render/render-blocks";
import { parsePiece } from "./source/parse-piece";

function markupOf(text: string): string {
  return renderToStaticMarkup(<MessageMarkdown text={text} />);
}

/** The visible text, without the toolbars of code blocks and tables. */
function visibleText(content: ReactNode): string {
  return renderToStaticMarkup(content)
    .replace(/<figcaption[\s\S]*?<\/figcaption>|<button[\s\S]*?<\/button>/g, "")
    .replace(/<\/(?:p|li|td|th|pre|blockquote)>|<br\/>/g, "\n")
    .replace(/<[^>]*>/g, "")
    .replace(/\s+/g, " ")
    .trim();
}

const longTable = `| A | B |\n| - | - |\n${"| `a` | b |\n".repeat(18)}`;

describe.each(Object.entries({ ...SAMPLE_REPLIES, tabular: longTable }))("the %s reply", (_, reply) => {
  const whole = createMarkdownRenderer()(reply, false);

  test("shows a prefix of the final text after every character, and ends like a non-streamed reply", () => {
    const render = createMarkdownRenderer();
    const end = visibleText(whole);
    let before = "";
    for (let length = 1; length <= reply.length; length += 1) {
      const shown = visibleText(render(reply.slice(0, length), true));
      const place = `after ${JSON.stringify(reply.slice(0, length).slice(-40))}`;
      expect(end.slice(0, shown.length), place).toBe(shown);
      expect(shown.slice(0, before.length), place).toBe(before);
      before = shown;
    }
    // The trailing line feed is invisible, but bypasses the cache of complete texts.
    expect(renderToStaticMarkup(render(`${reply}\n`, false))).toBe(renderToStaticMarkup(whole));
  });

  test("reuses the elements of finished blocks", () => {
    const render = createMarkdownRenderer();
    const half = render(reply.slice(0, reply.length / 2), true);
    const grown = render(reply.slice(0, reply.length / 2 + 10), true);
    expect(half.slice(0, -2).every((block, index) => block === grown[index])).toBe(true);
  });
});

test.each([
  { language: "markdown", code: "# App\n\n```bash\nnpm i\n```\n\n## Files\n\n```\nsrc/\n```\n\nMIT" },
  { language: "markdown", code: "# App\n\n```\nsrc/\n```\n## Start\n```\nnpm start\n```" },
  { language: "python", code: 'PROMPT = """Reply:\n```json\n{}\n```"""\nask(PROMPT)' },
  { language: "diff", code: "@@ -5,2 +5,6 @@\n npm i\n ```\n \n+```bash\n+npm start\n+```\n MIT" },
])("a $language block that contains code blocks stays one block, also while it streams", ({ language, code }) => {
  const reply = `Here:\n\n\`\`\`${language}\n${code}\n\`\`\`\n\n**Done**\n\`\`\`\nok\n\`\`\`\n`;
  const whole = `Here: ${code} Done ok`.replace(/\s+/g, " ").replaceAll('"', "&quot;");
  expect(visibleText(createMarkdownRenderer()(reply, false))).toBe(whole);
  const render = createMarkdownRenderer();
  for (let length = 1; length <= reply.length; length += 1) {
    const shown = visibleText(render(reply.slice(0, length), true));
    expect(whole.slice(0, shown.length), `after ${reply.slice(0, length)}`).toBe(shown);
  }
});

test("invisible characters reverse no name", () => {
  expect(markupOf("Open a\u202efdp.exe or `a\u202efdp.exe`\n\n```\na\u202efdp.exe\n```")).not.toContain("\u202e");
});

test("a readme in a list item stays one block", () => {
  const readme = "# App\n\n```bash\nnpm i\n```\n\n## Files\n\n```\nsrc/\n```\n\nMIT";
  const block = `\`\`\`markdown\n${readme}\n\`\`\``.replace(/^(?=.)/gm, "   ");
  const reply = `1. Write:\n\n${block}\n\n2. Save it.`;
  const whole = `Write: ${readme} Save it.`.replace(/\s+/g, " ");
  expect(visibleText(createMarkdownRenderer()(reply, false))).toBe(whole);
});

test("a long table that streams is not rendered again for each row, and is complete at the end", () => {
  const render = createMarkdownRenderer();
  const tableOf = (rows: number) => `| A |\n| - |\n${"| b |\n".repeat(rows)}`;
  const tables = new Set(Array.from({ length: 500 }, (_, index) => render(tableOf(index + 1), true)[0]));
  expect(tables.size).toBeLessThan(200);
  expect(visibleText(render(tableOf(500), false))).toBe(`A${" b".repeat(500)}`);
});

test.each([
  ...Object.entries(SAMPLE_REPLIES),
  ["table with text after it", `${longTable}\n  So much.\n\n${longTable}\n# End`],
  ["table with amounts and links far down", `${longTable}| $5-$10 | \\(x\\) [a][r] |\n\n[r]: https://x.y`],
  ["indented code with a footnote after it", "    a [b]\n\nc[^1]\n[^1]: d"],
  ["definition under a rule", "[a][r]\n\n---\n[r]: https://x.y"],
  ["definitions in a quote and across lines", "[a] [b]\n\n> [a]: https://x.y\n\n[b]:\n  <C:\\#b>\n  'Title'"],
  ["code with CRLF line endings", "```js\r\na\r\n```\r\n\r\nb"],
])("the %s renders the same in pieces as in one parse", (_, text) => {
  const inOne = renderBlocks(parsePiece({ kind: "text", start: 0, source: text }, text, ""), "0");
  const inPieces = createMarkdownRenderer()(text, false);
  const pageOf = (elements: readonly ReactNode[]) => elements.map((element) => renderToStaticMarkup(element));
  expect(pageOf(inPieces)).toEqual(pageOf(inOne.map((block) => joinParts([block]))));
});

test.each([
  ["see [this", "see this"],
  ["see [this]", "see this"],
  ["see [this] ", "see [this]"],
  ["take m[i][j] out", "take m[i][j] out"],
  ["> So:\n> | A | B |\n> | -", "So:"],
  ["> [!NOTE]", "[!NOTE]"],
  ["an _**important word", "an important word"],
  ['put a "*" behind', "put a &quot;*&quot; behind"],
  ["Card ****-****-****-4242 was", "Card ****-****-****-4242 was"],
  ["**The “*” is", "The “*” is"],
  ["*Für Schüler*innen und", "Für Schüler*innen und"],
  ["**ข้อ 1:**ทำ", "ข้อ 1:ทำ"],
  ["[![Build][badge]][site] runs", "runs"],
  [`[a](b c ${"(ddddddddd".repeat(9)}"`, `[a](b c ${"(ddddddddd".repeat(9)}&quot;`], // must not take long
])("while streaming, %j shows as %j", (text, shown) => {
  expect(visibleText(createMarkdownRenderer()(text, true))).toBe(shown);
});

test.each([
  "It costs $5 and $10, or $20/month (about $240 a year).",
  "Between $5-$10, $1.5M–$2M or US$30/£25; A$5 is not C$5.",
  "I paid $5 (\\$6 with a tip) and ($7).",
  "Bitcoin ($BTC) and Ether ($ETH) rose, $SOL fell.",
  "Price ($) on the x axis, cost ($) on the y axis.",
  "Put a $ before the column and a $ before the row.",
  "Luigi ($$), Roma ($$) and Nobu ($$$).",
  "- Luigi: $$\n- Roma: $$\n- Tapas: $",
  "5 $ pro Monat, 10 $ im Jahr, ein 50$-Gutschein und ein 100$-Gutschein.",
  "5\u00a0$ CA ou 10\u00a0$ CA.",
  "Cuesta $ 5.000 y $ 10.000.",
  "De R$ 10 a R$ 20, ou R$5/R$6.",
  "От 5$ до 10$, 100$/мес или 200$/год, 300$+ и 400$+.",
  "原价10$，现价8$。比特币（$BTC）和以太坊（$ETH）。",
  "1個5$〜10$です。$5から$10まで。",
  "5$에서 10$까지, $5~$10.",
  "5$ से 10$ तक।",
  "Set $HOME or $PATH, then $HOME/bin:$PATH.",
  "- $name\n- greet($name, $age)",
  "join($a,$b) adds “$name” and “$email”, or $a+$b.",
])("the dollar signs in %j are not parsed as math, even while the text streams", (text) => {
  const plain = text.replace(/^- |\\(?=\$)/gm, "").replace(/\s+/g, " ");
  expect(visibleText(createMarkdownRenderer()(text, false))).toBe(plain);
  const render = createMarkdownRenderer();
  for (let length = 1; length <= text.length; length += 1) {
    const shown = visibleText(render(text.slice(0, length), true));
    expect(plain.slice(0, shown.length), `after ${text.slice(0, length)}`).toBe(shown);
  }
});

test.each([
  "Date: ____/____/______, phone: (___) ___-____, “____” or “____”",
  "Score: ____/10 (____ %), „___“ or „___“",
  "Weight:____g, date:____, ___x a day (___ ml), ____h at $____ each, ____kg (____ lb)",
  "Fee: $____, deposit: $____. Signed this ____ day of ________, 20__.",
  "Card ****-****-****-4242, SSN ***-**-1234",
  "8*5*52 = 2080, 2*pi*r, =A1*B1*C1, price*quantity*(1-discount), (a+b)*2*c",
  "x**2 + y**2 = z**2, 4/3*pi*r**3, 2*π*r, a*b*c, (a+b)*(a-b) = a*a - b*b",
  "All files (*.*), images (*.jpg;*.png), src/*.ts and lib/*.ts, /api/*, /auth/*",
  "Dial *21*0301234567# or **21*0301234567#.",
  "COUNT(*) and SUM(*), “*” or “*”, src/*/a.ts and lib/*/b.ts, src/**/a.ts and lib/**/b.ts",
  "_ _ _ _ _",
  "Put __name__ into app/__init__.py, __main__.py and src/__tests__/, beside __pycache__",
  "C:\\Users\\me\\.ssh, %APPDATA%\\_old, C:\\a\\*.log; it costs 5$ (US$6) or C:\\5$",
  "\\\\fs01\\Legal\\_Old, “\\\\nas-2\\scans”, (\\\\10.0.0.5\\a)",
  "The d**n b**l, ¯\\_(ツ)_/¯",
])("the characters in %j are not parsed as formatting", (text) => {
  expect(visibleText(createMarkdownRenderer()(text, false))).toBe(text);
});

test.each([
  "$x^2$, $2x + 1$ and $100$.",
  "For $1 \\leq i \\leq n$, 3$\\times$3 and 10$^3$ or 25$^\\circ$C.",
  "$FV = \\$1{,}000 \\times 1.05^2$ and $$ROI = \\frac{\\$50}{\\$500}$$",
  "$$\\text{Margin} = \\frac{\\text{Net income}}{\\text{Total revenue}}$$",
  "$ x + y $ and $ n $ items of $5 kg$ at $10 km/h$ each",
  "The $n$th $a$, the $b$-axis and $E = mc^2.$",
])("the formulas in %j never show as source text, even while the text streams", (text) => {
  const render = createMarkdownRenderer();
  for (let length = 1; length <= text.length; length += 1) {
    expect(visibleText(render(text.slice(0, length), true))).not.toMatch(/(?<!\\)\$/);
  }
  expect(visibleText(render(text, false))).not.toMatch(/(?<!\\)\$/);
});

test.each<{ name: string; text: string; end: RegExp }>([
  { name: "formulas", text: `${"$a$ ".repeat(2000)}\n\n`.repeat(5), end: /\$a\$ \$a\$\s*<\/p>/ },
  { name: "definitions", text: Array.from({ length: 500 }, (_, index) => `[a${index}]: b\n\n`).join(""), end: /./ },
  { name: "comments", text: "<!--".repeat(10_000), end: /&lt;!--<\/p>/ },
  { name: "addresses", text: `${"a_www.".repeat(3300)}\n\n`.repeat(5), end: /a_www\.\s*<\/p>/ },
  {
    name: "table columns",
    text: `|${"a|".repeat(1500)}\n|${"-|".repeat(1500)}\n${"|a|\n".repeat(3000)}`,
    end: /<\/table>/,
  },
])("a hostile message of many $name cannot freeze the app", ({ text, end }) => {
  const before = process.cpuUsage();
  expect(markupOf(text)).toMatch(end);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(5000);
});

describe("rendering", () => {
  test.each([
    ["amounts beside a picture", "$5 and $10 ![x](y.png)", /^<p[^>]*>\$5 and \$10 /],
    [
      "tags as text",
      '<img src=x onerror="a()"> <b>x</b>',
      /&lt;img src=x onerror=&quot;a\(\)&quot;&gt; &lt;b&gt;x&lt;\/b&gt;/,
    ],
    ["a javascript: link as plain text", "[a](javascript:alert(1))", /^<p[^>]*>a<\/p>/],
    [
      "a disguised javascript: link without its URL",
      "[a](java\nscript:x) [b](&#106;avascript:x)",
      /^[^"]*(?:"(?!java)[^"]*"[^"]*)*$/,
    ],
    [
      "a web link as one that leaves the app",
      "[a](https://x.y)",
      /<a href="https:\/\/x.y" target="_blank" rel="noopener noreferrer"/,
    ],
    [
      "a link whose definition follows a footnote",
      "[a][r][^1]\n\n[^1]: b\n\n[r]: https://x.y",
      /<a href="https:\/\/x.y"/,
    ],
    [
      "sources side by side",
      "in 2019[1][2]\n\n[1]: https://x.y/a\n[2]: https://x.y/b",
      /2019<a href="https:\/\/x.y\/a"[^>]*>\[1\]<\/a><a href="https:\/\/x.y\/b"[^>]*>\[2\]<\/a>/,
    ],
    ["the numbers of a list as written", "3. a\n7. b\n\n15. März\n3. April", /(?=.*="3")(?=.*="7").*="15".*="3"/],
    ["two lists in a row", `1. a\n2. ${"b".repeat(400)}\n\n1. c`, /<ol.*<ol[^>]* start="1"/],
    ["a ranking with equal places", "1. a\n2. b\n2. c\n4. d", /="2".*="2".*="4"/],
    ["a ranking with two first places", "1. a\n1. b\n3. c", /<li.*<li value="1".*="3"/],
    ["a list whose items all begin with 1", "1. a\n1. b\n1. c", /^(?!.*value=)/],
    ["German dates on the first of a month", "1. Januar: a\n1. April: b\n1. Mai", /<li(?:.*="1"){2}/],
    ["German dates in a list", "- 14. März\n- 1. Maier", /^(?=.*14\. März).*<ol(?!.*<ol)/],
    ["a comparison in a list", "- >90% up\n- > $5\n- >= 3", /(?:.*&gt;){3}/],
    ["a quote without spaces", ">1. a\n>2. b\n\nc\n\n>d\n>2 e", /<blockquote.*<ol.*<blockquote(?!.*&gt;)/],
    ["a speaker's name", "[Anna]: Yes.\n\n[Ben]: 10:30", /\[Anna\]: Yes\..*\[Ben\]: 10:30/],
    [
      "emphasis inside words",
      "pho**to**graphy H**2**O C**O**2 f**un**(x) _..._ 10**1**10 **2**nd *H*0 and *H*1",
      /^<p[^>]*>(?:[^<*]*<(strong|em)[^>]*>[^<*]*<\/\1>){9}1<\/p>/,
    ],
    [
      "gender stars beside emphasis",
      "*Nur für Schüler*innen:* **Lehrer*innen** und Lehrer*innen lesen *Faust* mit Schüler*innen",
      /<em>Nur für Schüler\*innen:<\/em> <strong[^>]*>Lehrer\*innen<\/strong> und Lehrer\*innen lesen <em>Faust<\/em> mit Schüler\*innen</,
    ],
    [
      "quotes in bold that follow or precede a word without a space",
      "و**«أ»** ו**«ב»** **«ค»**ง **「あ」**い",
      /^<p[^>]*>(?:[^<*]*<strong[^>]*>.{3}<\/strong>){4}い/,
    ],
    [
      "underscores around words that begin with a digit or end with punctuation",
      "Fee: $____, ___Achtung!___ ___2026___ (___Stop!___), deposit: $____.",
      /\$____, <em><strong[^>]*>Achtung!<\/strong><\/em> <em><strong[^>]*>2026<\/strong><\/em> \(<em><strong[^>]*>Stop!<\/strong><\/em>\), deposit: \$____\.</,
    ],
    ["quotes in italics in parentheses", "a (*¿b?*) c (*¿d?*)", /a \(<em>¿b\?<\/em>\) c \(<em>¿d\?<\/em>\)/],
    [
      "escapes in and beside a path",
      "C:\\\\a\\\\b c:\\d \\*e\\* 1\\. f \\\\\\\\fs\\\\g \\\\\\\\fs\\g \\\\alpha \\\\d+\\\\s",
      /^<p[^>]*>C:\\a\\b c:\\d \*e\* 1\. f \\\\fs\\g \\\\fs\\g \\alpha \\d\+\\s</,
    ],
    ["two tildes as a spoiler", "~~x~~ ~y~", /Reveal spoiler.*x.*~y~/],
    ["right to left by its first letter", "123 שלום abc", /dir="rtl"/],
    ["continuous numbering across a long list", `1. ${"a".repeat(400)}\n2. b\n\n3. c`, /^<ol[^>]*>(?:(?!<ol|<ul).)*$/s],
    ["excessive nesting as plain text", `${"> ".repeat(3000)}x`, /^<p[^>]*>&gt; &gt; /],
  ])("%s", (_, text, page) => expect(markupOf(text).replace(/^<div[^>]*>(.*)<\/div>$/s, "$1")).toMatch(page));
});

test("a picture on the user's own computer, which can't be loaded, has a link that shows it in its folder", () => {
  vi.stubGlobal("vyr", { showInFolder: vi.fn() });
  onTestFinished(() => void vi.unstubAllGlobals());
  const text = "![July](/home/ada/july.png) ![August](/workspace/august.png)";
  const message = { threadId: "t", messageId: "m" };
  const markup = renderToStaticMarkup(<MessageMarkdown text={text} message={message} />);
  expect(markup.match(/title="Show in folder".*?>(\w+)/g)).toEqual([expect.stringMatching(/>July$/)]);
});
