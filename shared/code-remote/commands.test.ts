import { expect, test } from "vitest";
import { buildIdeCommand, ideCommandRequestSchema, ideCommandSchema } from "./commands";
import { joinPath } from "./remote-folder";
import { timeOrderedId } from "./time-ordered-id";

const photo = { upload: timeOrderedId(), chunks: 1, mime: "image/png" };
const send = { kind: "send", agentId: "a" };
const answer = { kind: "answer", agentId: "a", requestId: "r" };
const buildCommand = (request: object) => buildIdeCommand(ideCommandRequestSchema.parse(request), 1_000_000);

test("ids grow with the time", () => {
  expect(timeOrderedId(0, new Uint8Array(16))).toBe("0".repeat(26));
  const times = [5, 31, 32, 1e6, 1.5e12, 1.5e12 + 1, 2e12];
  const ids = times.map((time) => timeOrderedId(time));
  expect(ids.toSorted()).toEqual(ids);
});

test.each([
  { request: { ...send, text: " hi " }, sent: { text: "hi" } },
  { request: { ...send, text: " ", images: [photo] }, sent: { text: "See the attached photo.", images: [photo] } },
  { request: { ...send, text: "", images: [photo, photo] }, sent: { text: "See the attached photos." } },
  { request: { ...send, text: "x", images: Array(6).fill(photo) }, sent: { images: Array(4).fill(photo) } },
  { request: { ...send, text: "x", images: [{ ...photo, chunks: 65 }, "no"] }, sent: { images: undefined } },
  { request: { ...answer, answers: { A: " yes ", B: " ", C: 3 } }, sent: { answers: { A: "yes" } } },
])("builds a command from $request", ({ request, sent }) => {
  const command = buildCommand(request);
  expect(command).toMatchObject(sent);
  expect(command).toMatchObject({ ts: 1_000_000, nonce: expect.stringMatching(/^[\w-]{24}$/) });
  expect(ideCommandSchema.parse(JSON.parse(JSON.stringify(command)))).toEqual(command);
});

test.each([
  { request: { ...send, text: " " }, error: "Write a message first" },
  { request: { ...send, text: "x".repeat(8001) }, error: "limited to 8000 characters" },
  { request: { ...answer, answers: { A: " " } }, error: "Pick or type an answer first" },
  { request: { ...answer, answers: { A: "x".repeat(2001) } }, error: "limited to 2000 characters" },
  {
    request: { ...answer, answers: Object.fromEntries("ABCDEFGHI".split("").map((header) => [header, "x"])) },
    error: "limited to 2000 characters",
  },
])("refuses a command: $error", ({ request, error }) => {
  expect(() => buildCommand(request)).toThrow(error);
});

test("a command holds only its own fields", () => {
  const command = buildCommand({ kind: "cancel", agentId: "a", text: "x" });
  expect(Object.keys(command).sort()).toEqual(["agentId", "id", "kind", "nonce", "ts"]);
  expect(ideCommandRequestSchema.safeParse({ kind: "mode", agentId: "a", modeId: "m".repeat(129) }).success).toBe(
    false,
  );
  expect(ideCommandRequestSchema.safeParse({ kind: "cancel", agentId: "" }).success).toBe(false);
});

test("joins paths as the computer writes them", () => {
  expect(joinPath("C:\\Users\\me\\remote", "inbox", "1.json")).toBe("C:\\Users\\me\\remote\\inbox\\1.json");
  expect(joinPath("/home/me/remote/", "state.json")).toBe("/home/me/remote/state.json");
  expect(joinPath("C:/work", "state.json")).toBe("C:/work/state.json");
});
