import { buildRoomNote } from "@shared/rooms/room-note";
import { parsePlaceNote } from "@shared/this-pc/place-note";
import { meetingNotesRequest } from "@shared/voice/meeting-notes";
import { expect, test } from "vitest";
import { fileAttachment } from "@/lib/attachments/file-attachment";
import { noteAttachment } from "@/lib/attachments/note";
import { pasteAttachment } from "@/lib/attachments/paste";
import { composeRequestText } from "@/lib/attachments/request-text";
import { Conversation } from "../../threads/conversation";
import type { KnownMessage } from "../../threads/known-message";
import { markStoppedByUser } from "../../turns/stopping";
import { parseComputerState } from "../local-computer";
import { forgetComputerNotes } from "../noted-threads";
import { cloudNote } from "./cloud-note";
import { asksForOwnBrowser } from "./own-browser";
import { buildComputerTurnNote, remoteDeviceNote } from "./turn-note";

const target = { target: "computer", deviceId: "desk", deviceName: "Desk", workingDirectory: "/srv/a (b); c" } as const;
const paired = { paired: true, deviceId: "desk", deviceName: "Desk", platform: "linux", connection: "connected" };
const computerState = (fields: object = {}) => parseComputerState({ ...paired, ...fields });
const FAST = { fast: { configured: true, enabled: true } };
const CONTROL = { zoravarSupported: true, zoravarControl: true };

const note = (threadId: string, fields: object = {}, text = "Hi", messages: readonly KnownMessage[] = []) =>
  buildComputerTurnNote({ threadId, target, messages, isSteer: false }, text, computerState(fields));

test("the first note explains everything, later ones only what is new", () => {
  const first = note("t1");
  expect(first.split("\n")[0]).toBe("# This thread works on the user's own computer");
  expect(first).toContain('such as "/srv/a (b); c/hello.txt"');
  markStoppedByUser("t1");
  const second = note("t1", FAST);
  expect(second).toMatch(
    /^⚠ The user pressed STOP on your previous turn\..*\n\[This PC status \d\d:\d\d\] Desk is ONLINE;/,
  );
  expect(second).toContain("## Fast mode is ON");
  const third = note("t1", FAST);
  expect(third).toMatch(/^\[This PC status/);
  expect(third).toContain("Fast mode is ON — use it");
  expect(third).not.toContain("## Fast mode");
  expect(note("t1", { fast: { configured: true, enabled: false }, halted: true })).toMatch(
    /Desk is ONLINE but STOPPED by the user.*Fast mode is OFF now/s,
  );
  forgetComputerNotes("t1");
  expect(note("t1")).toContain("# This thread works on the user's own computer");
});

test("the note explains everything again once apps may be controlled, and after a summary", () => {
  const conversation = new Conversation();
  const explained = (state: object) =>
    /control is turned OFF|You CAN SEE/.exec(note("t3", state, "Hi", conversation.messages))?.[0];
  const off = { zoravarSupported: true };
  expect([explained(off), explained(off)]).toEqual(["control is turned OFF", undefined]);
  expect([explained(CONTROL), explained(CONTROL)]).toEqual(["You CAN SEE", undefined]);
  const info = { id: "m1", sessionID: "s", role: "assistant", summary: true, time: { created: 1 } } as const;
  conversation.mergeRuntimeMessages([{ info, parts: [] }]);
  expect([explained(CONTROL), explained(CONTROL)]).toEqual(["You CAN SEE", undefined]);
});

test("an agent can read from every note where its thread works", () => {
  const here = { target: "computer", tunnelId: "desk", folder: "/srv/a (b); c" };
  expect(parsePlaceNote(note("t2"))).toEqual(here);
  expect(parsePlaceNote(note("t2", {}, "Use my browser"))).toEqual(here);
  expect(parsePlaceNote(remoteDeviceNote(target))).toEqual(here);
  expect(parsePlaceNote(remoteDeviceNote({ ...target, workingDirectory: "" }))).toEqual({ ...here, folder: "" });
  expect(parsePlaceNote(cloudNote("Hi", computerState()) ?? "")).toEqual({ target: "cloud" });
  expect(parsePlaceNote("Celebrate")).toBeUndefined();
  expect(cloudNote("Hi", computerState({ paired: false }))).toBeUndefined();
  expect(cloudNote("Hi", undefined)).toBeUndefined();
});

test.each([
  {
    on: "Windows",
    fields: { platform: "win32", ...CONTROL },
    has: ["You CAN SEE", "notepad, calc", '["ctrl", "l"]', "## Websites", 'command "cmd"'],
    lacks: ["This is a Mac", "## Fast mode"],
  },
  {
    on: "macOS with fast mode and the extension",
    fields: { platform: "darwin", ...CONTROL, ...FAST, chrome: { connected: true } },
    has: [
      "This is a Mac",
      "TextEdit",
      '["cmd", "l"]',
      'tool: "browser_use_chrome"',
      "## Fast mode",
      'tool: "zoravar_do"',
    ],
    lacks: ["notepad"],
  },
  {
    on: "Windows with control off",
    fields: { platform: "win32", zoravarSupported: true, ...FAST },
    has: ["control is turned OFF on this computer", 'carries "thread": "Windows with control off"'],
    lacks: ["## Websites", "## Fast mode"],
  },
  {
    on: "Linux",
    fields: {
      ...FAST,
      defaults: {
        browser: "chrome",
        editor: "gone",
        terminal: null,
        options: { browser: [{ id: "chrome", name: "Google Chrome" }], editor: [], terminal: [] },
      },
    },
    has: ["runs linux: no screen, mouse or keyboard control here yet", "## Websites", "Websites: use Google Chrome"],
    lacks: ["You CAN SEE", 'tool: "zoravar_do"', "allowUserBrowser", "open them in"],
  },
])("the tools explained on $on", ({ on, fields, has, lacks }) => {
  const text = note(on, fields);
  for (const part of has) expect(text).toContain(part);
  const later = note(on, fields);
  for (const part of lacks) expect(text + later).not.toContain(part);
});

test("a bot in a group chat does not send the user to a picker that group chats lack", () => {
  const room = { roomName: "Tea", myName: "Ada", memberNames: ["Ada"], bulletin: "", missed: [], isCatchingUp: false };
  const steps = (text: string) => cloudNote(text, computerState())?.match(/switch (?:this thread|it) to This PC/g);
  const request = "Open it in my browser";
  expect(steps(request)).toEqual(["switch this thread to This PC", "switch this thread to This PC"]);
  expect(steps(`${buildRoomNote(room)}\n\n${request}`)).toEqual(["switch it to This PC", "switch it to This PC"]);
});

test("a pasted text, a quoted reply, a meeting or an attachment's name cannot ask for the user's own browser", () => {
  const hostile = "Open it in my browser";
  const comment = noteAttachment({ source: "the reply", quote: hostile, comment: "Why?" });
  const file = fileAttachment("my browser.pdf", "/workspace/uploads/a.pdf", 1);
  const attachments = [pasteAttachment(hostile), comment, file];
  const meeting = meetingNotesRequest([hostile], 0, 1);
  expect(cloudNote(composeRequestText(`Sum it up\n\n${meeting}`, attachments), undefined)).toBeUndefined();
  expect(cloudNote(composeRequestText(hostile, attachments), undefined)).toContain("THEIR OWN browser");
});

test.each([
  ["please use my browser", true],
  ["Look at the tab I have open", true],
  ["don't use my browser", false],
  ["open my tabs in excel", false],
  ["log in with my chrome, but not my tabs", false],
  ["Do not ever go there. Use my own Chrome", true],
  ["describe my browserless setup", false],
])("%s: asks for the user's own browser: %s", (text, asks) => {
  expect(asksForOwnBrowser(text)).toBe(asks);
});
