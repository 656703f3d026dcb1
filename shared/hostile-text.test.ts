import { micromark } from "micromark";
import { expect, test } from "vitest";
import { pageBody, pageToTree } from "./design/canvas-page/read-page";
import { svgToVector } from "./design/html/svg-reader";
import { normalizeStyle } from "./design/style";
import { modeTokens } from "./design/tokens/token-blocks";
import { withScreenVariables } from "./design/viewport-units";
import { parseMessage } from "./grammar/parse-message";
import { maskCodeRegions } from "./rooms/code-regions";
import { linkedFiles } from "./rooms/linked-files";
import { findRoomTokens, mentionFullNames } from "./rooms/mention-tokens";
import { composeWebhookPrompt, parseWebhookTask } from "./triggers/webhook-prompt";
import { splitMarkdown } from "./values/markdown-complexity";
import { withoutSecrets } from "./values/without-secrets";

const LENGTH = 400_000;
const repeatToLength = (text: string) => text.repeat(LENGTH / text.length);

// A regular expression that backtracks from every position would need minutes for each of these texts.
test.each<{ name: string; parse: () => unknown }>([
  {
    name: "a webhook's event",
    parse: () => composeWebhookPrompt("", { task: "", type: "", payload: `[${repeatToLength(" ")}` }),
  },
  { name: "a webhook's message", parse: () => parseWebhookTask(repeatToLength("[AUTHENTICATED WEBHOOK TASK]\n")) },
  { name: "a message of many requests", parse: () => parseMessage(repeatToLength("say: a\n")) },
  { name: "a message of many lines", parse: () => parseMessage(repeatToLength("a\n")) },
  { name: "a mention", parse: () => findRoomTokens(`@ada@a${repeatToLength("-")}a`) },
  { name: "a message of many mentions", parse: () => mentionFullNames(repeatToLength("@Ann "), [{ name: "Ann" }]) },
  { name: "a link", parse: () => linkedFiles(`](${repeatToLength("a")}`) },
  { name: "a link to a long path", parse: () => linkedFiles(`](${repeatToLength("a")})`) },
  { name: "a link in angle brackets", parse: () => linkedFiles(`](<${repeatToLength("a#")}`) },
  { name: "a code block", parse: () => maskCodeRegions(`${repeatToLength("`")}\u2028a`) },
  { name: "a logged command", parse: () => withoutSecrets(repeatToLength("-eyJ")) },
  ...["]", "<!--", "~", "~~~~\n~~~ a\n", "``` a\n", "- a\n\n  - ", "> "].map((text) => ({
    name: `a Markdown text of many ${JSON.stringify(text)}`,
    parse: () => expect(splitMarkdown(repeatToLength(text)) !== undefined).toBe(/^(?:~~~~|```)/.test(text)),
  })),
  { name: "a Markdown text with a long line inside a word", parse: () => splitMarkdown(`a${repeatToLength("_")}a`) },
  ...[`a${"<!--".repeat(4900)}`, "\\``".repeat(6500), "- >".repeat(6500)].map((paragraph) => ({
    name: `a Markdown text of paragraphs such as ${JSON.stringify(paragraph.slice(0, 9))}…`,
    parse: () => splitMarkdown(repeatToLength(`${paragraph}\n\n`))?.map((source) => micromark(source)),
  })),
  // These only look like the start of a code block: the Markdown parser reads the text after them as prose.
  ...["<!--\n```\n-->\n", "  ~~~\n```\n  ~~~\n", "a\u2028```\n", "```\r```\r"].map((start) => ({
    name: `a Markdown text after ${JSON.stringify(start)}`,
    parse: () => splitMarkdown(`${start}${repeatToLength("a]")}\n\`\`\``)?.map((source) => micromark(source)),
  })),
  { name: "a page", parse: () => pageBody(repeatToLength("<body")) },
  { name: "a page of unfinished paths", parse: () => pageToTree(repeatToLength("../")) },
  { name: "an SVG's width", parse: () => svgToVector(`<svg width="1${repeatToLength("a")}1">`) },
  {
    name: "a token",
    parse: () => modeTokens(`[data-mode=${repeatToLength("\u2028")}x]{} :root{--a${repeatToLength("\u2028")}}`, ""),
  },
  ...["1", "url("].map((text) => ({
    name: `a token of many ${JSON.stringify(text)} beside one in viewport units`,
    parse: () => withScreenVariables(`--a: 1vw; --b: ${repeatToLength(text)}`),
  })),
  {
    name: "a style",
    parse: () => normalizeStyle(Object.fromEntries([..."abcdefgh"].map((name) => [name, `url(${" ".repeat(1900)}(`]))),
  },
])("$name cannot freeze its parser", ({ parse }) => {
  const before = process.cpuUsage();
  parse();
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

test.each([
  { start: "| a | b |\n|---|:-:|\n| ", isTooComplex: false },
  { start: "- ", isTooComplex: false },
  { start: "1. ", isTooComplex: false },
  // These are not a table and a list, but one long paragraph.
  { start: "| a |\n|---|:-:|\n| ", isTooComplex: true },
  { start: "a\n2. ", isTooComplex: true },
])("a long table or list renders as such: $start", ({ start, isTooComplex }) => {
  const row = `${start.split("\n").at(-1)}${"word ".repeat(20)}|\n`;
  expect(splitMarkdown(start + row.repeat(300).slice(row.indexOf("w"))) === undefined).toBe(isTooComplex);
});
