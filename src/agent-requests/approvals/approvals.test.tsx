// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { ApprovalMessage } from "@/lib/approvals/approval-request";
import type { ApprovalCard } from "@/lib/records/card";
import { createAppStore } from "@/store/app-store";
import { installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, drawPage } from "@/ui/drawn-page";
import { approvalStatus } from "./approval-status";
import { PendingApprovals } from "./pending-approvals";
import { withNothingHidden } from "./request-detail";

afterEach(() => vi.unstubAllGlobals());

function asked(requestId: string, command: string): ApprovalMessage {
  const card = { title: "Run a command?", subtitle: command, options: [], requestId, tool: "bash" };
  return { id: requestId, role: "bot", kind: "options", at: 1, card };
}

async function drawApprovals(...approvals: readonly ApprovalMessage[]) {
  const { take, requests } = installFakeBackend();
  await drawPage(
    <AppStoreContext value={createAppStore()}>
      <PendingApprovals approvals={approvals} threadId="t1" requester="Ada" onCancelTurn={() => {}} />
    </AppStoreContext>,
  );
  return { take, requests };
}

const isOpen = (name: string) => !button(name).matches(":disabled");

test("a request is answered once, and opens again when the bot could not be told", async () => {
  const { take, requests } = await drawApprovals(asked("r1", "date"));
  const allow = button("Allow once");
  await act(async () => {
    allow.click();
    allow.click();
  });
  const first = await take("POST /api/threads/t1/respond");
  expect(first.body).toEqual({ requestId: "r1", behavior: "allow" });
  expect(requests).toEqual([]);
  expect(isOpen("Deny")).toBe(false);

  await act(async () => first.answer({ error: "Out of reach" }, 502));
  await act(() => vi.waitFor(() => expect(isOpen("Deny")).toBe(true)));
  await click(button("Deny"));
  const second = await take("POST /api/threads/t1/respond");
  expect(second.body).toEqual({ requestId: "r1", behavior: "deny", message: "Denied by the user." });
});

test("all that can be taken back is allowed together, and the rest still asks", async () => {
  const { take, requests } = await drawApprovals(asked("r1", "date"), asked("r2", "rm -r out"), asked("r3", "uptime"));
  expect(document.body.textContent).toContain("1 of 3");
  await click(button("Allow all 2"));
  const answered = [await take("POST"), await take("POST")].map(({ body }) => body.requestId);
  expect(answered).toEqual(["r1", "r3"]);
  expect(requests).toEqual([]);
});

test("the second half of a double click does not answer the request that has moved up", async () => {
  await drawApprovals(asked("r2", "rm -r out"));
  await act(async () => button("Allow once").dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 2 })));
  expect(isOpen("Deny")).toBe(true);
});

test("a command cannot hide how it ends", () => {
  expect(withNothingHidden(`date${" \n".repeat(99)}rm -r out`)).toBe("date \n⋮\nrm -r out");
  expect(withNothingHidden("echo \u202etuo r- mr\u202c")).toBe("echo \\u202etuo r- mr\\u202c");
});

test.each<[Partial<ApprovalCard>, string]>([
  [{}, "Waiting for your answer below"],
  [{ answered: "Always allow" }, "Allowed"],
  [{ answered: "Deny" }, "Denied"],
  [{ dismissed: true }, "Cancelled"],
  [{ answered: "allow", routineRequest: { operation: { action: "pause" } } }, "Routine paused"],
  [{ answered: "Deny", routineRequest: { operation: { action: "pause" } } }, "Cancelled"],
])("a card with %o says %s", (fields, text) => {
  expect(approvalStatus({ ...asked("r1", "date").card, ...fields }).text).toBe(text);
});
