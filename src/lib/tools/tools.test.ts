import { expect, test } from "vitest";
import { setLanguage } from "@/lib/language/translate";
import { connectRequestOf } from "./connect-request";
import { memoryFileWritten } from "./memory-file";
import { toolCallLabel } from "./tool-label";

const memory = "/workspace/.zendrel/memory";

test.each([
  { name: "write", input: `${memory}/people/ann.md\n\nAnn likes tea`, file: "ann.md" },
  { name: "mcp__files__MORPH-EDIT", input: `{"filePath":"${memory}/notes.md"}`, file: "notes.md" },
  { name: "bash", input: `echo tea >> ${memory}/today.md`, file: "today.md" },
  { name: "edit", input: `{"filePath":"${memory}/परिवार.md"}`, file: "परिवार.md" },
  { name: "bash", input: `cat ${memory}/old.md > "${memory}/new.md"`, file: "new.md" },
  { name: "bash", input: `date | tee -a .zendrel/memory/log.md`, file: "log.md" },
  {
    name: "edit",
    input: `{"filePath":"${memory}/today.md","oldString":"- tea\\n- milk","newString":"- tea\\n- oat"}`,
    file: "today.md",
  },
  {
    name: "edit",
    input: `{"filePath":"${memory}/today.md","oldString":"- tea\\n- milk\\n- rye","newString":"- tea\\n- rye"}`,
    file: undefined,
  },
  { name: "bash", input: `cat ${memory}/today.md`, file: undefined },
  { name: "read", input: `${memory}/today.md`, file: undefined },
  { name: "write", input: `${memory}/notes.md.bak`, file: undefined },
  { name: "write", ok: false, input: `${memory}/notes.md`, file: undefined },
  { name: "write", ok: undefined, input: `${memory}/notes.md`, file: undefined },
])("$name of $input (ok: $ok) saved $file", ({ file, ...call }) => {
  expect(memoryFileWritten({ ok: true, ...call })).toBe(file);
});

const command = "orvane connectors connect google-drive";

test.each([
  {
    call: {
      input: `zendrel connectors connect "hub.spot"`,
      output: "See https://docs.example/a, then open https://x.example/oauth?a=1.",
    },
    request: { slug: "hub.spot", app: "Hub Spot", url: "https://x.example/oauth?a=1" },
  },
  {
    call: { summary: command, output: "(https://drive.example/start)" },
    request: { slug: "google-drive", app: "Google Drive", url: "https://drive.example/start" },
  },
  {
    call: { summary: command, output: "Open http://127.0.0.1:4870/connect/abc." },
    request: { slug: "google-drive", app: "Google Drive", url: "http://127.0.0.1:4870/connect/abc" },
  },
  { call: { summary: command, output: "http://drive.example/oauth" }, request: undefined },
  { call: { summary: command, output: "http://127.0.0.1.drive.example/oauth" }, request: undefined },
  { call: { summary: command, output: "https://drive.example/oauth", ok: false }, request: undefined },
  { call: { summary: "orvane connectors list", output: "https://drive.example/oauth" }, request: undefined },
])("$call asks for $request", ({ call, request }) => {
  expect(connectRequestOf({ name: "bash", ...call })).toEqual(request);
});

test("labels of tool calls follow the language, and no failed call claims to have saved a file", async () => {
  await setLanguage("de");
  const labels = [
    { name: "write", spoken: "Wrote" },
    { name: "write", spoken: "Wrote", ok: false },
    { name: "zendrel_connectors_call", spoken: "Saved file", ok: false },
    { name: "x", spoken: "Move file", ok: false },
    { name: "y" },
  ].map(toolCallLabel);
  await setLanguage("en");
  const failed = "Diese Datei konnte nicht gespeichert werden";
  expect(labels).toEqual(["Geschrieben", failed, failed, "Move file", "y"]);
});
