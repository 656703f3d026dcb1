// @vitest-environment happy-dom
import type { IdeAgentSummary, IdeRemoteState, IdeRequest } from "@shared/code-remote/records";
import { afterEach, expect, test, vi } from "vitest";
import { groupIdeAgents } from "./agent-groups";
import { agentStatusText } from "./agent-status";
import { loadSeenPending, saveSeenPending, unseenPendingKeys } from "./pending-requests";
import { shortAgo } from "./short-ago";

afterEach(() => {
  localStorage.clear();
  vi.resetModules();
});

const permissionRequest = (id: string): IdeRequest => ({ id, kind: "permission", name: "write", actions: [] });

function agent(id: string, fields: Partial<IdeAgentSummary> = {}): IdeAgentSummary {
  return { id, file: `agents/${id}.json`, status: "idle", pending: [], ...fields };
}

test("chats are grouped by what they need", () => {
  const agents = [
    agent("closed", { status: "closed" }),
    agent("starting", { status: "initializing" }),
    agent("asking", { status: "running", pending: [permissionRequest("1"), permissionRequest("2")] }),
    agent("failed", { status: "error" }),
    agent("noticed", { attentionReason: "permission" }),
    agent("other", { attentionReason: "finished" }),
  ];
  const groups = groupIdeAgents(agents).map(({ label, agents }) => [label, ...agents.map(({ id }) => id)]);
  expect(groups).toEqual([
    ["Needs you", "asking", "failed", "noticed"],
    ["Working", "starting"],
    ["Done", "closed", "other"],
  ]);
  expect(agents.map(agentStatusText)).toEqual([
    "Closed",
    "Idle",
    "2 approvals waiting",
    "Stopped with an error",
    "Idle",
    "Idle",
  ]);
});

test("a request counts as seen until it is no longer pending", () => {
  const remoteState = (...ids: string[]): IdeRemoteState => ({
    at: "",
    agents: [agent("a", { pending: ids.map(permissionRequest) })],
  });
  saveSeenPending(["a:1", "a:2"]);
  expect(unseenPendingKeys(remoteState("1", "2", "3"), loadSeenPending())).toEqual(["a:3"]);
  saveSeenPending(Array.from({ length: 201 }, (_, index) => `a:${index}`));
  expect(loadSeenPending().size).toBe(200);
  localStorage.setItem("orvanebot.ide.seenPending", "{");
  expect(unseenPendingKeys(remoteState("1"), loadSeenPending())).toEqual(["a:1"]);
});

test("the phone follows each wish to open a chat once, also after a restart", async () => {
  const loadFocusClaim = async () => (await import("./focus-claim")).claimIdeFocus;
  const claim = await loadFocusClaim();
  expect([claim("a@1"), claim("a@1"), claim("a@2")]).toEqual([true, false, true]);
  vi.resetModules();
  expect((await loadFocusClaim())("a@2")).toBe(false);
});

test.each([
  [-5, "just now"],
  [9, "just now"],
  [59, "59 s ago"],
  [89, "1 min ago"],
  [240, "4 min ago"],
  [5400, "2 h ago"],
])("%i seconds are %s", (seconds, text) => {
  const now = Date.now();
  expect(shortAgo(new Date(now - seconds * 1000).toISOString(), now)).toBe(text);
});

test("an unreadable time has no age", () => {
  expect(shortAgo("soon")).toBe("");
});
