// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { renderPage } from "@/ui/test-page";
import { AgentBrowserPane } from "./agent-browser-pane";

test.each([
  { succeeded: true, checkMarks: 2 },
  { succeeded: false, checkMarks: 0 },
])("commands have check marks only if their browser step succeeded ($succeeded)", async ({ succeeded, checkMarks }) => {
  const actions = [
    { verb: "open", label: "Open", url: "https://example.com" },
    { verb: "click", label: "Click", target: "@e1" },
  ] as const;
  const owner = { botId: "b", threadId: "t" };
  await renderPage(<AgentBrowserPane {...{ owner, actions, succeeded }} running={false} onFit={() => {}} />);
  expect(document.body.textContent).toContain("Click");
  expect(document.querySelectorAll(".lucide-check")).toHaveLength(checkMarks);
});
