import { fakeBot, fakeTask } from "@/store/fake-records";
import { type FakeApp, fakeMessages, startFakeApp } from "./fake-app";

declare global {
  var startSoulTyping: (soul: string, rows: number) => Promise<FakeApp>;
}

let starts = 0;

globalThis.startSoulTyping = (soul, rows) => {
  starts++;
  const messages = fakeMessages(rows);
  const activeLeafId = messages.at(-1)?.id ?? null;
  // Use a new bot for each start. The fake backend never responds to a save, so the page keeps the text that was typed
  // for the previous bot.
  return startFakeApp([fakeBot(`b${starts}`, { soul, threadId: "t", tasks: [fakeTask("t")], messages, activeLeafId })]);
};
