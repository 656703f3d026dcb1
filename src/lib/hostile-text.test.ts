import { expect, test } from "vitest";
import { stripMarkdown } from "./conversation/preview-line";
import { connectRequestOf } from "./tools/connect-request";
import { runningCallLabel } from "./tools/current-activity";
import { parseSearchResults } from "./tools/search-results";
import { errorHeadline } from "./turn-errors/error-headline";
import { turnErrorHint } from "./turn-errors/turn-error-text";

const repeatToLength = (text: string) => text.repeat(400_000 / text.length);
const search = { name: "websearch", ok: true };
const connect = { name: "bash", input: "orvane connectors connect gmail" };

// A regular expression that backtracks from every position would need about a minute for each of these texts.
test.each<{ name: string; read: () => unknown }>([
  { name: "message of brackets", read: () => stripMarkdown(repeatToLength("[")) },
  { name: "message of unfinished links", read: () => stripMarkdown(repeatToLength("[a](")) },
  { name: "error of empty lines", read: () => errorHeadline(`a${repeatToLength("\n")}a`) },
  { name: "error with a long word", read: () => errorHeadline(`HTTP 500: ${repeatToLength("a")}`) },
  { name: "error about models", read: () => turnErrorHint(repeatToLength("model ")) },
  { name: "search result", read: () => parseSearchResults({ ...search, output: `a${repeatToLength(" ")}a` }) },
  { name: "label of a tool call", read: () => runningCallLabel({ name: "x", spoken: `a${repeatToLength(".")}a` }) },
  { name: "sign-in link", read: () => connectRequestOf({ ...connect, output: `https://${repeatToLength(".")}a` }) },
])("a long hostile $name cannot freeze the app", ({ read }) => {
  const before = process.cpuUsage();
  read();
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});
