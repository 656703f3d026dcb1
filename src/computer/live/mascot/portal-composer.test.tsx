// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { press, renderPage } from "@/ui/test-page";
import { ComposerBubble, type Dictation } from "./portal-composer";

test.each<{ phase: Dictation["phase"]; text: string; key: string; calls: string[] }>([
  { phase: "idle", text: " hi ", key: "Enter", calls: ["send hi"] },
  { phase: "idle", text: "  ", key: "Enter", calls: [] },
  { phase: "idle", text: "hi", key: "Escape", calls: ["close"] },
  { phase: "recording", text: "hi", key: "Enter", calls: ["toggle"] },
  { phase: "recording", text: "hi", key: "Escape", calls: ["toggle"] },
  { phase: "transcribing", text: "hi", key: "Enter", calls: [] },
])("$key on '$text' while $phase", async ({ phase, text, key, calls }) => {
  const record = vi.fn();
  await renderPage(
    <ComposerBubble
      botName="Ada"
      busy={false}
      left={false}
      text={text}
      dictation={{ phase, level: 0, toggle: () => record("toggle") }}
      onText={() => {}}
      onSend={(sent) => record(`send ${sent}`)}
      onClose={() => record("close")}
    />,
  );
  await press(key);
  expect(record.mock.calls.flat()).toEqual(calls);
});
