import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { fakeTask } from "@/store/fake-records";
import { PhoneThreadRow } from "./phone-thread-row";

const actions = { open() {}, openMenu() {}, togglePin() {}, askToDelete() {} };
const onThisPc = { execution: { target: "computer", deviceId: "d", deviceName: "Desk" } } as const;
const preview = { text: "Hello", role: "user", at: 1 } as const;

test.each([
  [{ ...onThisPc, activity: "waiting-on-you" }, ["Desk · online", "Waiting for you…"]],
  [{ ...onThisPc, busy: true }, ["Desk · online", "Working…"]],
  [onThisPc, ["Desk · online", "You: Hello"]],
  [{}, ["You: Hello"]],
  [{ updatedAt: 2 }, []], // another device has added later messages
] as const)("a thread with %j shows %j", (fields, texts) => {
  const row = { isCurrent: false, isPinned: false, isOnline: true, preview, actions };
  const markup = renderToStaticMarkup(<PhoneThreadRow {...row} task={fakeTask("t", fields)} />);
  const shown = ["Desk · online", "Waiting for you…", "Working…", "You: Hello"].filter((text) => markup.includes(text));
  expect(shown).toEqual(texts);
});
