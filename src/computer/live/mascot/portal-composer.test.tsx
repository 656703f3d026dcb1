// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { press, renderPage } from "@/ui/test-page";
import type { Dictation } from "@/voice";
import { ComposerBubble } from "./portal-composer";

test.each<{ status: Dictation["status"]; text: string; key: string; calls: string[] }>([
  { status: "idle", text: " hi ", key: "Enter", calls: ["send hi"] },
  { status: "idle", text: "  ", key: "Enter", calls: [] },
  { status: "idle", text: "hi", key: "Escape", calls: ["close"] },
  { status: "listening", text: "hi", key: "Enter", calls: ["stop"] },
  { status: "listening", text: "hi", key: "Escape", calls: ["stop"] },
  { status: "transcribing", text: "hi", key: "Enter", calls: [] },
])("$key on '$text' while $status", async ({ status, text, key, calls }) => {
  const record = vi.fn();
  await renderPage(
    <ComposerBubble
      botName="Ada"
      busy={false}
      needsApproval={false}
      left={false}
      text={text}
      dictation={{ isAvailable: true, status, start: () => record("start"), stop: () => record("stop") }}
      onText={() => {}}
      onSend={(sent) => record(`send ${sent}`)}
      onClose={() => record("close")}
    />,
  );
  await press(key);
  expect(record.mock.calls.flat()).toEqual(calls);
});
