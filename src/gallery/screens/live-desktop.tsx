import { useState } from "react";
import { LivePortal } from "@/computer/live/live-portal";
import type { ToolCall } from "@/lib/records/tool-call";
import { fakeBot, fakeSteps } from "@/store/fake-records";

/** Creates a recorded action on the user's own computer, which the local agent cannot access. */
function recordedClick(): ToolCall {
  const args = { tool: "click", args: { x: 960, y: 540, title: "Notes" } };
  return {
    name: "connectors_call",
    spoken: "Clicked",
    ok: true,
    input: JSON.stringify({ connector: "my-computer", action: "zoravar.call", args }),
    output: JSON.stringify({ data: { screenSize: "1920x1080" } }),
    screen: `data:image/svg+xml,${encodeURIComponent(SCREENSHOT)}`,
  };
}

const SCREENSHOT = `<svg xmlns="http://www.w3.org/2000/svg" width="1280" height="720" font-family="sans-serif">
  <rect width="1280" height="720" fill="#35607a"/><rect x="340" y="140" width="600" height="340" rx="12" fill="#fff"/>
  <text x="640" y="250" font-size="32" text-anchor="middle">Keep this note?</text>
  <rect x="560" y="332" width="160" height="56" rx="8" fill="#d9e4f5"/>
  <text x="640" y="368" font-size="24" text-anchor="middle">Save</text>
</svg>`;

export function Screen() {
  const [bot] = useState(() => {
    const command = { name: "bash", spoken: "Ran command", ok: true, input: "date +%A", output: "Monday" };
    return fakeBot("gallery", { name: "Ada", messages: fakeSteps([command, recordedClick()]) });
  });
  return (
    <main className="flex min-h-0 flex-1 flex-col">
      <LivePortal bot={bot} />
    </main>
  );
}
