import { afterEach, expect, test, vi } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { errorHeadline } from "./error-headline";
import { isStoppedRow, parseTurnError, turnErrorSentence } from "./error-row";
import { turnErrorText } from "./turn-error-text";

afterEach(() => vi.unstubAllGlobals());

const row = (text: string, id = "err:1"): ChatMessage => ({ id, role: "bot", kind: "text", at: 1, text });

const waitHint = "wait a minute and send again, or pick another model in the model picker.";

test("parses an error text back into its detail and hint", () => {
  const text = turnErrorText(new Error("429 — Too Many Requests"), "test");
  expect(text).toBe(`⚠ 429 — Too Many Requests — ${waitHint}`);
  expect(parseTurnError(row(text))).toMatchObject({ detail: "429 — Too Many Requests", next: waitHint });
  expect(parseTurnError(row(`⚠ It broke — ${waitHint}`))).toMatchObject({ detail: `It broke — ${waitHint}` });
  expect(parseTurnError(row("⚠ Could not reach this bot's computer", "send-error:1"))).toBeDefined();
});

test.each([
  ["429 Too Many Requests", `Too many requests right now — ${waitHint}`],
  ["429: too many requests by Ada", `Too many requests by Ada — ${waitHint}`],
  ["Too many requests. Ask Ada.", `Too many requests. Ask Ada — ${waitHint}`],
  ["The disk is full. Nothing was written.", "The disk is full. Nothing was written."],
])("%s becomes one sentence with its hint", (message, sentence) => {
  const error = parseTurnError(row(turnErrorText(message, "test")));
  expect(error && turnErrorSentence(error)).toBe(sentence);
});

test("an error without a message gets a default text", () => {
  expect(turnErrorText(undefined, "test")).toBe("⚠ The agent hit an error");
});

test("an upstream failure's raw text is logged but not shown", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const text = turnErrorText("All upstream candidates failed: key=1", "thread t");
  expect(text).toMatch(/^⚠ Orvane Zoravar ran into an issue/);
  expect(log).toHaveBeenCalledWith("[orvane turn error] thread t: All upstream candidates failed: key=1");
});

test("the iOS app does not suggest buying credits", () => {
  vi.stubGlobal("Capacitor", { isNativePlatform: () => true, getPlatform: () => "ios" });
  expect(turnErrorText("402 payment required", "test")).toMatch(/ — pick another model, then send again\.$/);
});

test.each([
  ['API Error: 400 {"error":{"type":"bad","message":"prompt is too long"}}', "prompt is too long"],
  ['Failed: {"message":"The file is \\"gone\\" now", "trace": [', 'The file is "gone" now'],
  [JSON.stringify({ error: { message: '{"error":{"message":"The disk is full"}}' } }), "The disk is full"],
  ["HTTP 400: the name is taken", "the name is taken"],
  ["401 Unauthorized: invalid key", "invalid key"],
  ["That page didn't load (ERR_NAME_NOT_RESOLVED)", "That page didn't load"],
  ["HTTP 502: Bad Gateway", "Something went wrong on the other end. Try again."],
  ["503 Service Unavailable", "The service is busy right now. Try again in a moment."],
  ["TypeError: Failed to fetch", "Couldn't reach Orvane. Check your connection, then try again."],
  ["connect ECONNREFUSED 10.0.0.1:80", "The connection dropped. Try again."],
  ["<!DOCTYPE html><title>502 Bad Gateway</title>", "Something went wrong on the other end. Try again."],
  ["model_not_found", "Something went wrong. Try again."],
  ["Service Unavailable", undefined],
  ["Your plan ended yesterday.", undefined],
  ["", undefined],
])("%s gets the headline %s", (text, headline) => {
  expect(errorHeadline(text)).toBe(headline);
});

test("truncates a long headline", () => {
  const headline = errorHeadline(JSON.stringify({ message: "so it goes ".repeat(100) }));
  expect(headline?.length).toBeLessThanOrEqual(280);
  expect(headline?.endsWith("…")).toBe(true);
});

test.each([
  { text: "Stopped", id: "err:1", stopped: true },
  { text: "⚠\uFE0F The operation was aborted.", id: "t:m1:text", stopped: true },
  { text: "Stopped", id: "t:m1:text", stopped: false },
  { text: "Stopped by a wall", id: "err:1", stopped: false },
])("$text with id $id is a stop: $stopped", ({ text, id, stopped }) => {
  expect(isStoppedRow(row(text, id))).toBe(stopped);
});
