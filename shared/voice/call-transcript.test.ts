import { expect, test } from "vitest";
import { type CallTurn, formatCallTranscript, parseCallTranscript } from "./call-transcript";

const MINUTE = 60_000;

const callTurn = (sequence: number, role: CallTurn["role"], text: string): CallTurn => ({
  id: `t${sequence}`,
  role,
  text,
  sequence,
});
const tool = (sequence: number, text: string, images: readonly string[] = []): CallTurn => ({
  ...callTurn(sequence, "assistant", text),
  tool: { name: "Web search", images, status: "done" },
});

test("a call reads back as it was written, whatever the bot's name and the tools' texts hold", () => {
  const text = formatCallTranscript({
    agentName: "A · B: *x*",
    startedAt: 0,
    endedAt: 1.5 * MINUTE,
    turns: [
      callTurn(3, "assistant", "You said: hi"),
      callTurn(0, "user", "Hi"),
      callTurn(1, "user", " there "),
      callTurn(2, "user", "[Inaudible]."),
      tool(3.5, "Two pages\nSource: the almanac"),
      tool(3.6, "", ["https://pictures.example/one.png"]),
      callTurn(4, "user", ""),
      callTurn(5, "user", "Thanks"),
    ],
  });
  expect(parseCallTranscript(text.replaceAll("\n", "\r\n"))).toEqual({
    agentName: "A · B: *x*",
    minutes: 2,
    lines: [
      { speaker: "You", you: true, tool: false, text: "Hi there", images: [] },
      { speaker: "A · B x", you: false, tool: false, text: "You said: hi", images: [] },
      { speaker: "Web search", you: false, tool: true, text: "Two pages\nSource: the almanac", images: [] },
      { speaker: "Web search", you: false, tool: true, text: "Result", images: ["https://pictures.example/one.png"] },
      { speaker: "You", you: true, tool: false, text: "Thanks", images: [] },
    ],
  });
});

test("a call without words is a header and its closing line", () => {
  const text = formatCallTranscript({
    agentName: "Juno",
    startedAt: 0,
    endedAt: 20_000,
    turns: [callTurn(0, "user", "[noise]")],
  });
  expect(text).toBe(
    "🎙️ Live call with Juno · 1 min\n\n\n(That was our Live call. Carry on from it here and do anything I asked for in it.)",
  );
  expect(parseCallTranscript(text)).toEqual({ agentName: "Juno", minutes: 1, lines: [] });
});

test("older forms are read, other texts are not", () => {
  const older = "🎙️Voice call with Juno · 3 min\n**Me:** hello\nYou:no blank\n_That was our voice call._";
  expect(parseCallTranscript(older)?.lines).toEqual([
    { speaker: "You", you: true, tool: false, text: "hello\nYou:no blank", images: [] },
  ]);
  for (const other of ["🎙 Live call with Juno · 3 min", "🎙️ hello", "Live call with Juno · 3 min", ""]) {
    expect(parseCallTranscript(other)).toBeUndefined();
  }
});
