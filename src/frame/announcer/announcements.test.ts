import { expect, test } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { fakeBot, fakeTask } from "@/store/fake-records";
import { announcementsOf } from "./announcements";

const busy = { busy: true, activity: "working" } as const;
const waiting = { busy: false, activity: "waiting-on-you" } as const;

function requestCard(id: string, title: string): ChatMessage {
  const card = { title, subtitle: "", options: [], requestId: id, tool: "bash" };
  return { id, role: "bot", kind: "options", at: 1, card };
}

function endedWith(text: string, id = "m"): ReturnType<typeof fakeBot> {
  const message = { id, role: "bot", kind: "text", text, at: 1, turnTerminal: true } as const;
  return { ...idle, messages: [message] };
}

const idle = fakeBot("Ada", { threadId: "a", tasks: [fakeTask("a"), fakeTask("b")] });
const working = { ...idle, tasks: [fakeTask("a", busy), fakeTask("b")] };
const asking = {
  ...idle,
  tasks: [fakeTask("a", waiting), fakeTask("b")],
  messages: [requestCard("r1", "Run a command?")],
};
const askingTwice = { ...asking, messages: [...asking.messages, requestCard("r2", "Allow it")] };
const waitingElsewhere = { ...idle, tasks: [fakeTask("a"), fakeTask("b", waiting)] };
const workingElsewhere = { ...idle, tasks: [fakeTask("a"), fakeTask("b", busy)] };
const openedThere = { ...waitingElsewhere, threadId: "b", messages: [requestCard("r3", "Send it?")] };

test.each([
  ["starts working", idle, working, undefined],
  ["has replied", working, endedWith("Tea is ready."), "Ada replied."],
  ["was stopped", working, endedWith("Stopped", "err:1"), "Ada: Stopped"],
  ["has failed", working, endedWith("⚠ Out of tea", "err:1"), "Ada: Last run failed"],
  ["did not get the message", working, idle, undefined],
  ["lost its working thread", working, { ...idle, threadId: "b", tasks: [fakeTask("b")] }, undefined],
  ["has replied in another thread", workingElsewhere, idle, "Ada replied."],
  ["asks", working, asking, "Ada asks: Run a command?"],
  ["asks again", asking, askingTwice, "Ada asks: may it go ahead?"],
  ["resumes", asking, working, undefined],
  ["waits in another thread", idle, waitingElsewhere, "Ada is waiting on you."],
  ["has its waiting thread opened", waitingElsewhere, openedThere, undefined],
  ["is archived", working, { ...idle, hidden: true }, undefined],
])("announces a bot that %s", (_, before, now, line) => {
  const first = announcementsOf([before], new Map());
  expect(first.lines).toEqual([]);
  expect(announcementsOf([now], first.snapshots).lines).toEqual(line ? [line] : []);
});
