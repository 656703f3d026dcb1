import { expect, test } from "vitest";
import type { Group } from "@/lib/records/group";
import type { RoutineRun } from "@/lib/records/routine";
import type { AppAction } from "../actions";
import { type AppState, INITIAL_APP_STATE } from "../app-state";
import { fakeBot, fakeTask, fakeText } from "../fake-backend";
import { appReducer } from "./reducer";

interface Case {
  readonly name: string;
  readonly state?: Partial<AppState>;
  readonly actions: readonly AppAction[];
  readonly result: object;
}

const question = fakeText("q", { role: "user" });
const answer = fakeText("a", { parentId: "q" });
const talk = fakeBot("b1", { messages: [question, answer], activeLeafId: "a" });
const group: Group = {
  id: "g1",
  threadId: "g1-t1",
  tasks: [{ threadId: "g1-t1", title: "", createdAt: 1 }],
  name: "Team",
  memberIds: ["b1"],
  defaultResponder: { kind: "everyone" },
  bulletin: "",
  section: "Work",
  unread: false,
  createdAt: 1,
  busyBotId: null,
  working: false,
  setupCompletedAt: null,
  setupSkippedAt: null,
};
const runs = (count: number, status: RoutineRun["status"]) =>
  Array.from({ length: count }, (_, nth) => ({ id: `${status}${nth}`, scheduledFor: nth, status }) as RoutineRun);

const after = ({ state, actions }: Pick<Case, "state" | "actions">) =>
  actions.reduce(appReducer, { ...INITIAL_APP_STATE, ...state });

test.each<Case>([
  {
    name: "what arrives for a thread that is not shown follows when it opens",
    state: { bots: [talk] },
    actions: [
      { type: "messageAdded", threadId: "b1-t2", message: fakeText("x") },
      { type: "messagePatched", threadId: "b1-t2", message: fakeText("x", { text: "grown" }) },
      { type: "taskSwitched", bot: fakeBot("b1", { threadId: "b1-t2" }) },
    ],
    result: { bots: [{ threadId: "b1-t2", messages: [{ id: "x", text: "grown" }] }], backgroundThreadEvents: {} },
  },
  {
    name: "a record that is in another thread leaves the shown one in place",
    state: { bots: [talk] },
    actions: [{ type: "botPatched", bot: fakeBot("b1", { threadId: "b1-t2", name: "New" }), isLive: true }],
    result: { bots: [{ threadId: "b1-t1", name: "New", messages: [question, answer], activeLeafId: "a" }] },
  },
  {
    name: "a shown thread that is gone gives way",
    state: { bots: [talk] },
    actions: [{ type: "botPatched", bot: fakeBot("b1", { threadId: "n", tasks: [fakeTask("n")] }), isLive: true }],
    result: { bots: [{ threadId: "n", messages: [], activeLeafId: null }] },
  },
  {
    name: "an overtaken answer takes back no message and no work",
    state: { bots: [{ ...talk, busy: true }] },
    actions: [{ type: "botPatched", bot: fakeBot("b1", { title: "New", messages: [question], activeLeafId: "q" }) }],
    result: { bots: [{ title: "New", busy: true, messages: [question, answer], activeLeafId: "a" }] },
  },
  {
    name: "a live record brings messages that the store has missed",
    state: { bots: [talk] },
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
    name: "a question that is written anew stands beside the old one and is shown",
    state: { bots: [talk] },
    actions: [
      { type: "messageAdded", threadId: "b1-t1", message: fakeText("q2", { role: "user", at: 2 }) },
      { type: "messageAdded", threadId: "b1-t1", message: fakeText("a2", { parentId: "q2", at: 3 }) },
    ],
    result: { bots: [{ messages: { length: 4 }, activeLeafId: "a2" }] },
  },
  {
    name: "going back to a version shows the newest that followed it",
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
    name: "a reply that overtook the answer to its question is not lost",
    state: { bots: [talk] },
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
    name: "a message on its way stays after whatever the bot adds meanwhile",
    state: { bots: [talk] },
    actions: [
      { type: "send", botId: "b1", threadId: "b1-t1", text: "more", sendId: "s" },
      { type: "messageAdded", threadId: "b1-t1", message: fakeText("step", { parentId: "a" }) },
      { type: "threadActive", threadId: "b1-t1", activeLeafId: "step" },
    ],
    result: { bots: [{ messages: { 2: { text: "more", parentId: "step" } }, activeLeafId: "optimistic-s" }] },
  },
  {
    name: "messages that have other ids since the page was loaded do not stand there twice",
    state: { bots: [talk] },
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
    state: { bots: [talk] },
    actions: [
      { type: "consumePendingQueued", threadId: "b1-t1", queueId: "1" },
      { type: "pendingQueued", threadId: "b1-t1", queueId: "1", text: "x" },
    ],
    result: { pendingQueued: {}, consumedQueueIds: [] },
  },
  {
    name: "a bot has one lead for each team",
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
    name: "some fields of a group leave its team, a whole record without one clears it",
    state: { groups: [group, { ...group, id: "g2" }] },
    actions: [
      { type: "groupPatched", group: { id: "g1", name: "New" } },
      { type: "groupPatched", group: { ...group, id: "g2", section: undefined } },
    ],
    result: { groups: [{ name: "New", section: "Work" }, { section: undefined }] },
  },
  {
    name: "runs that are not over are kept beyond the limit",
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
    name: "a page closes the panels that stood open, and an archived bot has no settings",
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
  expect(after({ state, actions })).toMatchObject(result);
});

test("an identical record preserves object identity, so nothing re-renders", () => {
  const state = after({ state: { bots: [talk, fakeBot("b2")], selectedId: "b2" }, actions: [] });
  const told: AppAction = { type: "botPatched", bot: JSON.parse(JSON.stringify(talk)), isLive: true };
  const settled = appReducer(state, told);
  const [bot] = appReducer(settled, told).bots;
  expect(bot).toBe(settled.bots[0]);
  expect(bot?.messages).toBe(talk.messages);
  expect(appReducer(settled, { type: "messagePatched", threadId: "b1-t1", message: { ...answer } })).toBe(settled);
});

test("a long background reply does not evict earlier buffered events", () => {
  const grown = Array.from({ length: 300 }, (_, length): AppAction => {
    return { type: "messagePatched", threadId: "b1-t2", message: fakeText("x", { text: "x".repeat(length) }) };
  });
  const state = after({
    state: { bots: [talk] },
    actions: [{ type: "messageAdded", threadId: "b1-t2", message: fakeText("x") }, ...grown],
  });
  expect(state.backgroundThreadEvents["b1-t2"]).toHaveLength(2);
});
