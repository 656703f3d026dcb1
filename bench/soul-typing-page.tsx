import { fakeBot, fakeTask } from "@/store/fake-records";
import { type FakeApp, fakeMessages, startFakeApp } from "./fake-app";

declare global {
  var startSoulTyping: (soul: string, rows: number) => Promise<FakeApp>;
}

globalThis.startSoulTyping = (soul, rows) => {
  const messages = fakeMessages(rows);
  const activeLeafId = messages.at(-1)?.id ?? null;
  return startFakeApp([fakeBot("b", { soul, threadId: "t", tasks: [fakeTask("t")], messages, activeLeafId })]);
};
