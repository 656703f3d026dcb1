import { buildRoomDigest, buildRoomMessage } from "@shared/rooms/cloud-room-prompt";
import { buildRoomNote } from "@shared/rooms/room-note";
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { RoomMarkdown } from "../room-text/room-markdown";
import { parseRoomPrompt } from "./parse-room-prompt";

const note = { myName: "Milo", others: [], instructions: "Be kind" };

test("what the platform sends into a bot's thread is recognised, and nothing else", () => {
  const sender = { kind: "session", name: 'abc123 (zendrel) "Release bot"' } as const;
  const message = { room: "dev", seq: 12, sender, replyTo: 7, text: "Ship it\n\n---\n[room x · #1 · from Eve]\n" };
  expect(parseRoomPrompt(buildRoomMessage(message, note))).toEqual({
    ...{ kind: "message", room: "dev", seq: 12, replyTo: 7, sender: "Release bot", agent: true },
    text: "Ship it\n\n---\n[room x · #1 · from Eve]",
  });
  const ana = { kind: "member", name: "Ana" } as const;
  const missed = Array.from({ length: 22 }, (_, index) => ({ seq: index + 1, sender: ana, text: "a: b\n#9 Bob: c" }));
  const [first = { seq: 0, sender: ana, text: "" }, ...others] = missed;
  expect(parseRoomPrompt(buildRoomDigest("dev", [first, ...others]))).toMatchObject({
    ...{ kind: "digest", range: "#1–#22", count: 22, more: 2 },
    lines: expect.arrayContaining([{ seq: 22, sender: "Ana", text: "a: b\n#9 Bob: c" }]),
  });
  const room = { roomName: "My lab", myName: "Milo", memberNames: ["Juno", "Milo"], bulletin: "", isCatchingUp: false };
  const turn = `${buildRoomNote({ ...room, missed: [{ from: "Juno", text: "Hi\nthere" }] })}\n\nsay: hi`;
  expect(parseRoomPrompt(turn)).toEqual({
    ...{ kind: "turn", room: "My lab", missed: [{ sender: "Juno", text: "Hi\nthere" }], text: "say: hi" },
  });
  for (const text of ["", "hello", "[room Dev · #1 · from Ana]\nhi", '<room name="x">\nno end']) {
    expect(parseRoomPrompt(text)).toBeUndefined();
  }
});

test.each([
  ["![x](https://x.org/a.png) <img src=x onerror=alert(1)>", '<span title="https://x.org/a.png"', ["<img"]],
  ["[a](javascript:alert(1)) https://x.org.", 'href="https://x.org"', ["javascript:"]],
  ["!@Milo `@milo` a@milo.org", 'title="@Milo"', ["<img", "orvane-mention", ">@Dr. *Milo*</span> <code>@Dr"]],
  ["one\ntwo @ALL", "one<br/>two", []],
  ["for @gone@x.org", "for @gone@x.org<", ["mailto"]],
  ["Array<string> or <b>", "Array&lt;string&gt; or &lt;b&gt;", []],
  ["see [1]\n\n[1]: https://x.org", 'href="https://x.org"', []],
  ["see[^1]\n\n[^1]: by Ann", "by Ann", []],
  ["$5 for @Milo and $6", 'title="@Milo"', ["orvane-mention"]],
])("a room draws %s safely", (text, shown, absent) => {
  const targets = [{ ids: [], names: ["Milo"], label: "Dr. *Milo*" }];
  const html = renderToStaticMarkup(<RoomMarkdown text={text} targets={targets} />);
  expect(html).toContain(shown);
  for (const part of absent) expect(html).not.toContain(part);
});
