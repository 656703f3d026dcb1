import { expect, test } from "vitest";
import { fakeText } from "@/store/fake-records";
import {
  latestWindow,
  sliceTranscriptWindow,
  type TranscriptWindow,
  windowAround,
  withEarlierMessages,
  withLaterMessages,
} from "./transcript-window";

const messages = Array.from({ length: 300 }, (_, index) =>
  fakeText(`${index + 1}`, { role: index % 2 ? "bot" : "user", parentId: index ? `${index}` : null }),
);

/** The window's range of message ids, such as "181-300". */
function describeWindow(window: TranscriptWindow | undefined, list = messages): string {
  const { visible, hiddenCount, laterCount } = sliceTranscriptWindow(list, window);
  expect(hiddenCount + visible.length + laterCount).toBe(list.length);
  return `${visible[0]?.id}-${visible.at(-1)?.id}`;
}

test("the window starts at the newest messages and extends by one page in either direction", () => {
  let window = latestWindow(messages);
  if (!window) throw new Error("There are messages");
  expect(describeWindow(window)).toBe("181-300");
  window = withEarlierMessages(messages, window);
  expect(describeWindow(window)).toBe("61-300");
  expect(describeWindow(withEarlierMessages(messages, window))).toBe("1-300");
  expect(describeWindow(window, [...messages, fakeText("301")])).toBe("61-301");

  window = windowAround(messages, 9);
  if (!window) throw new Error("There are messages");
  expect(describeWindow(window)).toBe("1-120");
  expect(describeWindow(window, [...messages, fakeText("301")])).toBe("1-120");
  window = withLaterMessages(messages, window);
  expect(describeWindow(window)).toBe("1-240");
  window = withLaterMessages(messages, window);
  expect(describeWindow(window, [...messages, fakeText("301")])).toBe("1-301");
  expect(describeWindow(windowAround(messages, 299))).toBe("181-300");
});

test("the window stays put when older messages load or its first message is replaced by another version", () => {
  const window = latestWindow(messages);
  expect(describeWindow(window, [fakeText("-1"), fakeText("0"), ...messages])).toBe("181-300");
  const versions = messages.with(180, fakeText("another", { role: "user", parentId: "180" }));
  expect(describeWindow(window, versions)).toBe("another-300");
  expect(describeWindow(window, messages.slice(0, 150))).toBe("31-150");
});
