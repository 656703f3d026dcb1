import { expect, test } from "vitest";
import { botUnreadCount } from "@/lib/bots/bot-activity";
import { fakeBot, fakeTask } from "@/store/fake-records";
import { phoneThreads } from "./phone-threads";

test("lists the archived threads that are unread, which the bot's badge counts, or that wait for the user", () => {
  const tasks = [
    fakeTask("over", { archivedAt: 1 }),
    fakeTask("open"),
    fakeTask("unread", { archivedAt: 1, unread: true }),
    fakeTask("waiting", { archivedAt: 1, activity: "waiting-on-you" }),
  ];
  const listed = phoneThreads(tasks);
  expect(listed.map(({ threadId }) => threadId)).toEqual(["open", "unread", "waiting"]);
  expect(phoneThreads(tasks, true)).toHaveLength(4);
  expect(listed.filter(({ unread }) => unread)).toHaveLength(botUnreadCount(fakeBot("b", { tasks })));
});
