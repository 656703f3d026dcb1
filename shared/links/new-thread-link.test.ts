import { expect, test } from "vitest";
import { newThreadLinkUrl, parseNewThreadLink } from "./new-thread-link";

const bot = "1B4E28BA-2fa1-41d2-883f-0016d3cca427";
const link = (query: string) => `orvanebot://new-thread?${query}`;

test.each([
  [link(`bot=${bot}&folder=%2Fhome%2Fa&ref=x`), { botId: bot, folder: "/home/a" }],
  [`ORVANEBOT://New-Thread/?folder=C:\\w&bot=${bot}#x?y`, { botId: bot, folder: "C:\\w" }],
  [link(`bot=${bot}&folder=/a+b&title=%09One%0A%20two%20`), { botId: bot, folder: "/a+b", title: "One two" }],
  [link(`bot=${bot}&folder=/a&title=%20`), { botId: bot, folder: "/a" }],
  [link(`Bot=${bot}&folder=/a`), { error: "invalid-bot" }],
  [link(`bot=${bot}&folder=/a&folder=/b`), { error: "invalid-link" }],
  [link(`bot=${bot}&folder=%E0%A4`), { error: "invalid-link" }],
  [link(`bot=${bot}&folder=projects/app`), { error: "invalid-folder" }],
  [link(`bot=${bot}&folder=C:work`), { error: "invalid-folder" }],
  [link(`bot=${bot}&folder=/a%00b`), { error: "invalid-folder" }],
  ["orvanebot://new-thread/x", { error: "invalid-link" }],
  ["orvanebot://new-threads?bot=1", { error: "not-a-link" }],
  [link(`bot=${bot}&folder=/a&x=${"x".repeat(16_384)}`), { error: "not-a-link" }],
])("%.60s", (text, expected) => {
  expect(parseNewThreadLink(text)).toEqual(expected);
});

test("a parsed request round-trips, and a long title is not cut inside a surrogate pair", () => {
  const title = `${"x".repeat(199)}😀`;
  const request = parseNewThreadLink(link(`bot=${bot}&folder=/a%20b%26c&title=${encodeURIComponent(title)}`));
  if ("error" in request) throw new Error(request.error);
  expect(request.title).toBe("x".repeat(199));
  expect(parseNewThreadLink(newThreadLinkUrl(request))).toEqual(request);
});
