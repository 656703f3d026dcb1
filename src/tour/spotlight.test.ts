import { expect, test } from "vitest";
import type { ConnectorMessage } from "@/lib/records/message";
import { fakeText } from "@/store/fake-records";
import { SPOTLIGHT_TIPS } from "./spotlight";

test.each([
  { connector: {}, isDue: true },
  { connector: { status: "authorizing" }, isDue: true },
  { connector: { status: "connected" }, isDue: false },
  { connector: { dismissed: true }, isDue: false },
])("the tip about connecting apps is due while a card asks for one ($connector)", ({ connector, isDue }) => {
  const card: ConnectorMessage = {
    id: "card",
    role: "bot",
    at: 1,
    parentId: null,
    kind: "connector",
    connector: { label: "Calendar", ...connector },
  };
  const messages = [card, fakeText("later", { role: "user", parentId: "card" })];
  const due = SPOTLIGHT_TIPS.filter((tip) => tip.isDue({ messages, activeLeafId: "later" }));
  expect(due.map(({ anchor }) => anchor)).toEqual(isDue ? ["connector"] : []);
});
