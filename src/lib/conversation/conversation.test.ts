import { expect, test } from "vitest";
import type { TextMessage } from "@/lib/records/message";
import { endsWithConfetti, stripConfettiMarker } from "./confetti";
import { parsePeerMessage } from "./peer-message";

const WORKSPACE = "another bot in this Orvane Zoravar workspace";

test.each<[Partial<TextMessage>, object | undefined]>([
  [{ text: `[Message from @Ada, ${WORKSPACE}]\n\nHello` }, { name: "Ada", delivery: "ask_bot", body: "Hello" }],
  [
    { text: `[Delegated by @ Ada , ${WORKSPACE}. Nobody reads along]  Go` },
    { name: "Ada", delivery: "delegate_bot", body: "Go" },
  ],
  [
    { text: `[Message from @Mia [QA], Ltd, ${WORKSPACE}]\nHi` },
    { name: "Mia [QA], Ltd", delivery: "ask_bot", body: "Hi" },
  ],
  [
    { text: "Just words", peerAsk: { botId: "b1", name: "Bea", unattended: true } },
    { botId: "b1", name: "Bea", delivery: "ask_bot", body: "Just words", unattended: true },
  ],
  [{ text: `[Message from @Ada, ${WORKSPACE}] Hi`, role: "bot" }, undefined],
  [{ text: "[Message from @Ada, another bot in this Other workspace] Hi" }, undefined],
])("parses %j as the peer message %j", (message, peer) => {
  expect(parsePeerMessage({ id: "1", role: "user", kind: "text", at: 1, text: "", ...message })).toEqual(peer);
});

test.each([
  { text: "Done\n[[confetti]] \n", shown: "Done", celebrates: true },
  { text: "Done [[conf", shown: "Done", celebrates: false },
  { text: "Done [[", shown: "Done", celebrates: false },
  { text: "Done [[confeti", shown: "Done [[confeti", celebrates: false },
  { text: "[[confetti]] is a marker ", shown: "[[confetti]] is a marker ", celebrates: false },
])("$text is shown as $shown", ({ text, shown, celebrates }) => {
  expect(stripConfettiMarker(text)).toBe(shown);
  expect(endsWithConfetti(text)).toBe(celebrates);
});
