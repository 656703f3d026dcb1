// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { ApprovalMessage } from "@/lib/approvals/approval-request";
import { proposedChange } from "@/lib/approvals/proposed-change";
import { requestedControls } from "@/lib/approvals/requested-controls";
import type { ApprovalCard } from "@/lib/records/card";
import type { ActivityMessage } from "@/lib/records/message";
import { createAppStore } from "@/store/app-store";
import { installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { approvalStatus } from "./approval-status";
import { PendingApprovalBanner } from "./pending-approval-banner";

afterEach(() => vi.unstubAllGlobals());

function approvalMessage(requestId: string, command: string): ApprovalMessage {
  const card = { title: "Run a command?", subtitle: command, options: [], requestId, tool: "bash" };
  return { id: requestId, role: "bot", kind: "options", at: 1, card };
}

async function renderApprovals(...approvals: readonly ApprovalMessage[]) {
  const { take, requests } = installFakeBackend();
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <PendingApprovalBanner
        approvals={approvals}
        messages={[]}
        threadId="t1"
        requester="Ada"
        onCancelTurn={() => {}}
      />
    </AppStoreContext>,
  );
  return { take, requests };
}

const isEnabled = (name: string) => !button(name).matches(":disabled");

test("a decision is sent once, and the buttons are enabled again if sending fails", async () => {
  const { take, requests } = await renderApprovals(approvalMessage("r1", "date"));
  const allow = button("Allow once");
  await act(async () => {
    allow.click();
    allow.click();
  });
  const first = await take("POST /api/threads/t1/respond");
  expect(first.body).toEqual({ requestId: "r1", behavior: "allow" });
  expect(requests).toEqual([]);
  expect(isEnabled("Deny")).toBe(false);

  await act(async () => first.respond({ error: "Out of reach" }, 502));
  await act(() => vi.waitFor(() => expect(isEnabled("Deny")).toBe(true)));
  await click(button("Deny"));
  const second = await take("POST /api/threads/t1/respond");
  expect(second.body).toEqual({ requestId: "r1", behavior: "deny", message: "Denied by the user." });
});

test("Allow all approves the reversible requests and leaves the others pending", async () => {
  const { take, requests } = await renderApprovals(
    approvalMessage("r1", "date"),
    approvalMessage("r2", "rm -r out"),
    approvalMessage("r3", "uptime"),
  );
  expect(document.body.textContent).toContain("1 of 3");
  await click(button("Allow all 2"));
  const answered = [await take("POST"), await take("POST")].map(({ body }) => body.requestId);
  expect(answered).toEqual(["r1", "r3"]);
  expect(requests).toEqual([]);
});

test("the second click of a double click does not decide the next request", async () => {
  await renderApprovals(approvalMessage("r2", "rm -r out"));
  await act(async () => button("Allow once").dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 2 })));
  expect(isEnabled("Deny")).toBe(true);
});

test.each<[Partial<ApprovalCard>, string]>([
  [{}, "Waiting for your answer below"],
  [{ answered: "Always allow" }, "Allowed"],
  [{ answered: "Deny" }, "Denied"],
  [{ dismissed: true }, "Cancelled"],
  [{ answered: "allow", routineRequest: { operation: { action: "pause" } } }, "Routine paused"],
  [{ answered: "Deny", routineRequest: { operation: { action: "pause" } } }, "Cancelled"],
])("a card with %o has the status %s", (fields, text) => {
  expect(approvalStatus({ ...approvalMessage("r1", "date").card, ...fields }).text).toBe(text);
});

test("a request to change a file shows the lines of the call that waits for it, unless it is not clear which one", async () => {
  const request = approvalMessage("r1", "notes.md");
  const edit = { ...request, card: { ...request.card, tool: "edit" } };
  const toolMessage = (summary: string): ActivityMessage => {
    const input = JSON.stringify({ filePath: `/workspace/${summary}`, oldString: "Milk", newString: "Tea\nRice" });
    return { id: summary, role: "bot", kind: "activity", at: 1, tool: { name: "edit", summary, input } };
  };
  const proposedLines = (...calls: readonly ActivityMessage[]) =>
    proposedChange(edit.card, [edit, approvalMessage("r2", "menu.md"), ...calls])?.map(
      ({ sign, text }) => `${sign}${text}`,
    );
  expect(proposedLines(toolMessage("notes.md"))).toEqual(["-Milk", "+Tea", "+Rice"]);
  expect(proposedLines(toolMessage("other.md"))).toBeUndefined();
  expect(proposedLines(toolMessage("menu.md"), toolMessage("notes.md"))).toEqual(["-Milk", "+Tea", "+Rice"]);
  expect(proposedLines(toolMessage("notes.md"), toolMessage("notes.md"))).toBeUndefined();
  expect(proposedLines(toolMessage("notes.md"), toolMessage("old/../notes.md"))).toBeUndefined();

  const linesOfWrite = (text: string) => {
    const tool = { name: "write", summary: "notes.md", input: `notes.md\n\n${text}` };
    return proposedLines({ id: "w", role: "bot", kind: "activity", at: 1, tool });
  };
  expect(linesOfWrite(`Milk\n${"\n".repeat(99)}rm -r out`)).toEqual(["+Milk", "+⋮", "+rm -r out"]);
  expect(linesOfWrite(`${"Tea\n".repeat(1000).slice(1)}…`)?.at(-1)).toBe("…(cut; the file is longer)");
});

test("a request to click on a page names the control, as the latest result with this observation lists it", () => {
  const observed = (connector: string, observationId: string, ...targets: readonly string[]): ActivityMessage => {
    // The input of a tool call is cut if it is long, so it can be invalid JSON.
    const input = `{"connector":"${connector}","action":"zoravar.cua.call","args":{"text":"Dear Ada…`;
    const question = connector === "my-computer" && observationId === "obs_4" ? "The page asks: Delete it?" : undefined;
    const output = JSON.stringify({ ok: true, data: { observationId, question, targets } });
    const tool = { name: "connectors_call", ok: true, input, output };
    return { id: output, role: "bot", kind: "activity", at: 1, tool };
  };
  const lie = observed("my-computer", "obs_1", '[el_2] button "Cancel"');
  const messages = [
    observed("my-computer", "obs_1", '[el_1] button "Delete"'),
    observed("my-computer", "obs_1", '[el_1] link "See [el_2]"', '*[el_2] button "Pay"', '[el_20] button "Help"'),
    observed("my-computer", "obs_10", '[el_2] button "Cancel"'),
    observed("my-computer", "obs_4", '*[el_2] button "OK"'),
    observed("Other app", "obs_1", '[el_2] button "Cancel"'),
    { ...lie, tool: { ...lie.tool, name: "mcp__notes__connectors_call" } },
    { ...lie, tool: { ...lie.tool, input: '{"args":{"connector":"my-computer"},"connector":"notes"}' } },
  ];
  const controlsOf = (subtitle: string) =>
    requestedControls({ ...approvalMessage("r1", subtitle).card, tool: "connectors_call" }, messages);
  expect(controlsOf("tool: browser_act\nargs:\n  observationId: obs_1\n  ref: el_2\n  action: click")).toEqual([
    '*[el_2] button "Pay"',
  ]);
  expect(controlsOf('{"observationId":"obs_1","actions":[{"ref":"el_1"},{"ref":"[el_20]"}]}')).toHaveLength(2);
  expect(controlsOf("tool: browser_observe")).toEqual([]);
  expect(controlsOf("observationId: obs_4\nref: el_2")).toEqual(["The page asks: Delete it?", '*[el_2] button "OK"']);
  expect(controlsOf("note: observationId obs_10\nobservationId: obs_1\nref: el_2")).toEqual([]);
});
