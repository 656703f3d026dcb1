import { expect, test } from "vitest";
import { pendingApprovals } from "@/lib/approvals/approval-request";
import type { ChatMessage } from "@/lib/records/message";
import type { RoutineRun } from "@/lib/records/routine";
import type { AppAction } from "../actions";
import { type AppState, INITIAL_APP_STATE } from "../app-state";
import { fakeBot, fakeGroup, fakeTask, fakeText } from "../fake-backend";
import { appReducer } from "./reducer";

interface Case {
  readonly name: string;
  readonly state?: Partial<AppState>;
  readonly actions: readonly AppAction[];
  readonly result: object;
}

const question = fakeText("q", { role: "user" });
const answer = fakeText("a", { parentId: "q" });
const botWithMessages = fakeBot("b1", { messages: [question, answer], activeLeafId: "a" });
const group = fakeGroup("g1", { memberIds: ["b1"], section: "Work" });
const runs = (count: number, status: RoutineRun["status"]) =>
  Array.from({ length: count }, (_, nth) => ({ id: `${status}${nth}`, scheduledFor: nth, status }) as RoutineRun);

const stateAfter = ({ state, actions }: Pick<Case, "state" | "actions">) =>
  actions.reduce(appReducer, { ...INITIAL_APP_STATE, ...state });

test.each<Case>([
  {
    name: "events for a background thread are replayed when it opens",
    state: { bots: [botWithMessages] },
    actions: [
      { type: "messageAdded", threadId: "b1-t2", message: fakeText("x") },
      { type: "messagePatched", threadId: "b1-t2", message: fakeText("x", { text: "grown" }) },
      { type: "taskSwitched", bot: fakeBot("b1", { threadId: "b1-t2" }) },
    ],
    result: { bots: [{ threadId: "b1-t2", messages: [{ id: "x", text: "grown" }] }], backgroundThreadEvents: {} },
  },
  {
    name: "teams that moves create are listed in the order of the moves, not of the bots",
    state: { bots: [fakeBot("b1"), fakeBot("b2")], sections: ["Home"] },
    actions: [
      { type: "updateBot", botId: "b2", patch: { section: "Garden" } },
      { type: "updateBot", botId: "b1", patch: { section: "Kitchen" } },
    ],
    result: { sections: ["Home", "Garden", "Kitchen"] },
  },
  {
    name: "a record with another current thread does not switch the shown thread",
    state: { bots: [botWithMessages] },
    actions: [{ type: "botPatched", bot: fakeBot("b1", { threadId: "b1-t2", name: "New" }), isLive: true }],
    result: { bots: [{ threadId: "b1-t1", name: "New", messages: [question, answer], activeLeafId: "a" }] },
  },
  {
    name: "a deleted thread is replaced by the record's current thread",
    state: { bots: [botWithMessages] },
    actions: [{ type: "botPatched", bot: fakeBot("b1", { threadId: "n", tasks: [fakeTask("n")] }), isLive: true }],
    result: { bots: [{ threadId: "n", messages: [], activeLeafId: null }] },
  },
  {
    name: "a stale response does not revert messages or activity",
    state: { bots: [{ ...botWithMessages, busy: true }] },
    actions: [{ type: "botPatched", bot: fakeBot("b1", { title: "New", messages: [question], activeLeafId: "q" }) }],
    result: { bots: [{ title: "New", busy: true, messages: [question, answer], activeLeafId: "a" }] },
  },
  {
    name: "a live record adds messages that the store has missed",
    state: { bots: [botWithMessages] },
    actions: [
      {
        type: "botPatched",
        bot: fakeBot("b1", { messages: [question, answer, fakeText("new", { parentId: "a" })], activeLeafId: "new" }),
        isLive: true,
      },
    ],
    result: { bots: [{ messages: [question, answer, { id: "new" }], activeLeafId: "new" }] },
  },
  {
    name: "an edited message starts a new branch, which is shown",
    state: { bots: [botWithMessages] },
    actions: [
      { type: "messageAdded", threadId: "b1-t1", message: fakeText("q2", { role: "user", at: 2 }) },
      { type: "messageAdded", threadId: "b1-t1", message: fakeText("a2", { parentId: "q2", at: 3 }) },
    ],
    result: { bots: [{ messages: { length: 4 }, activeLeafId: "a2" }] },
  },
  {
    name: "failed runs no longer need the user once their routine or bot is deleted",
    state: {
      routineRuns: [
        { id: "1", routineId: "r", botId: "b2", status: "failed", scheduledFor: 7 } as RoutineRun,
        { id: "2", routineId: "other", botId: "b1", status: "failed", scheduledFor: 7 } as RoutineRun,
      ],
    },
    actions: [
      { type: "routineDeleted", routineId: "r" },
      { type: "deleteBot", botId: "b1" },
    ],
    result: { routineRuns: [{ seenAt: 7 }, { seenAt: 7 }] },
  },
  {
    name: "a late response does not bring a deleted bot back",
    state: { bots: [fakeBot("b1"), fakeBot("b2")] },
    actions: [
      { type: "deleteBot", botId: "b1" },
      { type: "botPatched", bot: fakeBot("b1") },
      { type: "botAdded", bot: fakeBot("b1") },
    ],
    result: { bots: [{ id: "b2" }], selectedId: "" },
  },
  {
    name: "deleting the open group chat does not open an archived bot",
    state: { bots: [fakeBot("b1", { hidden: true }), fakeBot("b2")], groups: [group], selectedId: "g1" },
    actions: [{ type: "groupDeleted", groupId: "g1" }],
    result: { groups: [], selectedId: "b2" },
  },
  {
    name: "switching to a version shows its newest descendant",
    state: {
      bots: [
        fakeBot("b1", {
          messages: [question, answer, fakeText("a-new", { parentId: "q", at: 2 }), fakeText("q2", { role: "user" })],
          activeLeafId: "q2",
        }),
      ],
    },
    actions: [{ type: "switchBranch", botId: "b1", messageId: "q" }],
    result: { bots: [{ activeLeafId: "a-new" }] },
  },
  {
    name: "a reply that arrives before the send is confirmed is not lost",
    state: { bots: [botWithMessages] },
    actions: [
      { type: "send", botId: "b1", threadId: "b1-t1", text: "more", sendId: "s" },
      { type: "messageAdded", threadId: "b1-t1", message: fakeText("early", { parentId: "real" }) },
      {
        type: "messageAdded",
        threadId: "b1-t1",
        message: fakeText("real", { role: "user", sendId: "s", parentId: "a" }),
      },
    ],
    result: { bots: [{ messages: [question, answer, { id: "real" }, { id: "early" }], activeLeafId: "early" }] },
  },
  {
    name: "an optimistic message stays after messages that the bot adds meanwhile",
    state: { bots: [botWithMessages] },
    actions: [
      { type: "send", botId: "b1", threadId: "b1-t1", text: "more", sendId: "s" },
      { type: "messageAdded", threadId: "b1-t1", message: fakeText("step", { parentId: "a" }) },
      { type: "threadActive", threadId: "b1-t1", activeLeafId: "step" },
    ],
    result: { bots: [{ messages: { 2: { text: "more", parentId: "step" } }, activeLeafId: "optimistic-s" }] },
  },
  {
    name: "messages whose ids changed since the page loaded are not duplicated",
    state: { bots: [botWithMessages] },
    actions: [
      { type: "messageAdded", threadId: "b1-t1", message: fakeText("q9", { role: "user" }) },
      {
        type: "botPatched",
        bot: fakeBot("b1", { messages: [fakeText("q9", { role: "user" }), fakeText("a9")], activeLeafId: "a9" }),
        isLive: true,
      },
    ],
    result: { bots: [{ messages: [{ id: "q9" }, { id: "a9" }] }] },
  },
  {
    name: "a queued message that has already run is not shown as waiting",
    state: { bots: [botWithMessages] },
    actions: [
      { type: "consumePendingQueued", threadId: "b1-t1", queueId: "1" },
      { type: "pendingQueued", threadId: "b1-t1", queueId: "1", text: "x" },
    ],
    result: { pendingQueued: {}, consumedQueueIds: [] },
  },
  {
    name: "a team has only one lead",
    state: { bots: [fakeBot("b1", { section: "Work", chiefOfStaff: true }), fakeBot("b2", { section: " Work" })] },
    actions: [{ type: "updateBot", botId: "b2", patch: { chiefOfStaff: true } }],
    result: { bots: [{ chiefOfStaff: false }, { chiefOfStaff: true }] },
  },
  {
    name: "an archived bot is not opened again at start",
    actions: [
      {
        type: "hydrate",
        bots: [fakeBot("b1", { hidden: true }), fakeBot("b2")],
        groups: [],
        sections: [],
        computerControl: {},
        resumeId: "b1",
      },
    ],
    result: { selectedId: "b2" },
  },
  {
    name: "a partial group update keeps its team, and a full record without one clears it",
    state: { groups: [group, { ...group, id: "g2" }] },
    actions: [
      { type: "groupPatched", group: { id: "g1", name: "New" } },
      { type: "groupPatched", group: { ...group, id: "g2", section: undefined } },
    ],
    result: { groups: [{ name: "New", section: "Work" }, { section: undefined }] },
  },
  {
    name: "a group's pinned message is not carried over to a thread without one",
    state: { groups: [{ ...group, pinnedMessageId: "m1" }] },
    actions: [{ type: "groupPatched", group: { ...group, threadId: "g1-t2" } }],
    result: { groups: [expect.not.objectContaining({ pinnedMessageId: "m1" })] },
  },
  {
    name: "active runs are kept beyond the limit",
    actions: [{ type: "routinesHydrated", routines: [], runs: [...runs(2001, "completed"), ...runs(1999, "running")] }],
    result: { routineRuns: { length: 2000 } },
  },
  {
    name: "a computer panel behind the bot's settings comes to the front",
    state: { computerOpen: true, settingsOpen: true },
    actions: [{ type: "toggleComputer" }],
    result: { computerOpen: true, settingsOpen: false },
  },
  {
    name: "opening a page closes the panels, and an archived bot has no settings",
    state: { bots: [fakeBot("b1", { hidden: true })], inspectorOpen: true, appSettingsOpen: true, newBotOpen: true },
    actions: [{ type: "showToday" }, { type: "toggleSettings", botId: "b1" }],
    result: {
      activeView: "today",
      inspectorOpen: false,
      appSettingsOpen: false,
      newBotOpen: true,
      settingsOpen: false,
    },
  },
])("$name", ({ state, actions, result }) => {
  expect(stateAfter({ state, actions })).toMatchObject(result);
});

test("an identical record preserves object identity, so nothing re-renders", () => {
  const state = stateAfter({ state: { bots: [botWithMessages, fakeBot("b2")], selectedId: "b2" }, actions: [] });
  const action: AppAction = { type: "botPatched", bot: JSON.parse(JSON.stringify(botWithMessages)), isLive: true };
  const settled = appReducer(state, action);
  const [bot] = appReducer(settled, action).bots;
  expect(bot).toBe(settled.bots[0]);
  expect(bot?.messages).toBe(botWithMessages.messages);
  expect(appReducer(settled, { type: "messagePatched", threadId: "b1-t1", message: { ...answer } })).toBe(settled);
});

test("a request stays pending while words stream in, until it is answered", () => {
  const card = { title: "", subtitle: "date", options: [], requestId: "r", tool: "bash" };
  const request = { id: "r", role: "bot", kind: "options", at: 1, parentId: "a", card } as const;
  const bots = [fakeBot("b1", { messages: [question, answer, request], activeLeafId: "r" })];
  const patch = (message: ChatMessage): AppAction => ({ type: "messagePatched", threadId: "b1-t1", message });
  const actions = [
    patch({ ...answer, text: "one" }),
    patch({ ...request, card: { ...card, answered: "Allow" } }),
    patch({ ...answer, text: "one two" }),
  ];
  const pendingAfter = (count: number) =>
    pendingApprovals(stateAfter({ state: { bots }, actions: actions.slice(0, count) }).bots[0]?.messages ?? []);
  expect([1, 2, 3].map((count) => pendingAfter(count).length)).toEqual([1, 0, 0]);
});

test("a long background reply does not evict earlier buffered events", () => {
  const grown = Array.from({ length: 300 }, (_, length): AppAction => {
    return { type: "messagePatched", threadId: "b1-t2", message: fakeText("x", { text: "x".repeat(length) }) };
  });
  const state = stateAfter({
    state: { bots: [botWithMessages] },
    actions: [{ type: "messageAdded", threadId: "b1-t2", message: fakeText("x") }, ...grown],
  });
  expect(state.backgroundThreadEvents["b1-t2"]).toHaveLength(2);
});
