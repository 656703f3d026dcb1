import { readFileSync } from "node:fs";
import { join } from "node:path";
import { strToU8, type Zippable, zipSync } from "fflate";
import { expect, test } from "vitest";
import { readAgentImportZip } from "./agent-archive";
import { parseAgentImportManifest, parseImportSchedule } from "./agent-manifest";

const manifestOf = (agents: unknown, fields: object = {}) =>
  JSON.stringify({ format: "orvane-agent-import", version: 1, agents, ...fields });
const archiveOf = (agents: readonly object[], files: Zippable = {}) =>
  zipSync({ "orvane-import.json": strToU8(manifestOf(agents)), ...files });

const readFixture = (name: string) => readFileSync(join(import.meta.dirname, "fixtures", name));

test.each(["streamed.zip", "commented.zip", "zipfile.zip"])("reads an agent from %s", async (name) => {
  const { source, agents, warnings } = await readAgentImportZip(readFixture(name));
  expect(warnings).toEqual([]);
  expect(source).toBe("Grok Bot");
  expect(agents).toHaveLength(1);
  expect(agents[0]).toMatchObject({
    ...{ name: "Ada", title: "Bookkeeper", instructions: "Keep the books.", memories: ["Likes tea"] },
    routines: [{ name: "Monday", active: true, schedule: { type: "cron", expression: "0 9 * * 1" } }],
    skills: [{ name: "tidy-books", body: "Sort them by date.\n".repeat(50) }],
    avatar: { mime: "image/png" },
  });
  const files = new Map(agents[0]?.files.map(({ path, bytes }) => [path, Buffer.from(bytes)]));
  expect(files.get("帳簿/七月.csv")?.toString()).toBe("日付,金額\n".repeat(200));
  expect(files.get("all-bytes.bin")).toEqual(Buffer.from(Array.from({ length: 2048 }, (_, index) => index % 256)));
});

test.each([
  ["text", () => strToU8("PK, but no archive"), "That file is not a zip."],
  ["a cut-off archive", () => archiveOf([{}]).slice(0, -30), "That file is not a zip."],
  ["a ZIP64 archive", () => readFixture("zip64.zip"), "That file is not a zip."],
  ["no manifest at the top", () => zipSync({ "x/orvane-import.json": strToU8("{}") }), "at its top level."],
  ["a broken manifest", () => zipSync({ "orvane-import.json": strToU8("{") }), "is not valid JSON."],
])("refuses %s", async (_, archive, refusal) => {
  await expect(readAgentImportZip(archive())).rejects.toThrow(refusal);
});

test.each([
  ["[]", "This zip is not an Orvane agent export"],
  [manifestOf([], { version: "1" }), "This export is version 1; this app reads version 1. Update Orvane."],
  [manifestOf("none"), "The export has no agents in it."],
  [manifestOf([7, { key: "a b", name: "A" }, { key: "a", name: " " }]), "No agent in the export could be imported."],
])("refuses the manifest %.60s", (manifest, refusal) => {
  expect(() => parseAgentImportManifest(manifest)).toThrow(refusal);
});

test("skips what is invalid in a manifest and says so", () => {
  const me = {
    ...{ key: "me", name: " Me ".padEnd(99, "e"), memories: [" ", 7, ...Array(250).fill("m".repeat(3000))] },
    ...{ avatar: "agents/me/../x.png", instructions: "i".repeat(50_001) },
    skills: ["agents/me/skills/My_Skill/SKILL.md", "agents/me/deep/skills/notes/SKILL.md"],
    routines: [{ name: "R", instruction: "Go", schedule: { cron: "* * * *" } }, "?"],
    files: "agents/Me/files",
  };
  const others = Array.from({ length: 29 }, (_, index) => ({ key: index === 0 ? "me" : `k${index}`, name: "K" }));
  const { agents, warnings } = parseAgentImportManifest(manifestOf([me, ...others]));
  const name = `Me ${"e".repeat(77)}`;
  expect(warnings).toEqual([
    `${name}: the avatar path is outside its folder; skipped.`,
    `${name}: skill "agents/me/skills/My_Skill/SKILL.md" is not agents/me/skills/<name>/SKILL.md; skipped.`,
    `${name}: routine "R" needs a name, an instruction and a schedule; skipped.`,
    `${name}: routine "?" needs a name, an instruction and a schedule; skipped.`,
    `${name}: only the first 200 memories are imported.`,
    `${name}: memories with more than 2000 characters are cut there.`,
    `${name}: the instructions are cut after 50000 characters.`,
    "Agent 2 was skipped: it needs a unique key and a name.",
    "Only the first 25 agents are imported.",
  ]);
  expect(agents).toHaveLength(24);
  expect(agents[0]).toMatchObject({ name, skillPaths: [me.skills[1]], avatarPath: undefined, filesPrefix: undefined });
  expect(agents[0]?.instructions).toHaveLength(50_000);
  expect(agents[0]?.memories).toEqual(Array(200).fill("m".repeat(2000)));
});

test.each([
  [
    { cron: " 0 9 * * 1 ", timezone: "Asia/Tokyo" },
    { type: "cron", expression: "0 9 * * 1", timeZone: "Asia/Tokyo" },
  ],
  [
    { cron: "9 *", once: "2030-01-01T00:00:00Z" },
    { type: "once", at: Date.UTC(2030) },
  ],
  [{ once: "2001-01-01T00:00:00Z" }, undefined],
  ["daily", undefined],
])("the schedule %j is read as %j", (value, schedule) => {
  expect(parseImportSchedule(value, Date.UTC(2026))).toEqual(schedule);
});

test("leaves out files with unsafe paths, and those that hold more than they may", async () => {
  const me = { key: "me", name: "Me", files: "agents/me/files/", avatar: "agents/me/me.bmp" };
  const archive = archiveOf([me], {
    "agents/me/me.bmp": strToU8("x"),
    "agents/me/files/../../up.txt": strToU8("x"),
    "/agents/me/files/absolute.txt": strToU8("x"),
    "agents\\me\\files\\windows.txt": strToU8("x"),
    "agents/me/files/bomb.txt": new Uint8Array(26 * 1024 * 1024),
    "agents/me/files/big.txt": strToU8("x"),
    "agents/me/files/fine... final.txt": strToU8("fine"),
  });
  declareSize(archive, "agents/me/files/bomb.txt", 100);
  declareSize(archive, "agents/me/files/big.txt", 26 * 1024 * 1024);
  const { agents, warnings } = await readAgentImportZip(archive);
  expect(agents[0]?.files.map(({ path }) => path)).toEqual(["fine... final.txt"]);
  expect(warnings).toEqual([
    "Me: the avatar could not be read (PNG, JPEG, WebP or GIF up to 5 MB).",
    "Me: bomb.txt could not be read.",
    "Me: big.txt was left out (files go up to 25 MB each, 100 MB in all).",
  ]);
});

/** Changes the size that the archive's directory declares for an entry. */
function declareSize(archive: Uint8Array, path: string, size: number): void {
  const nameAt = Buffer.from(archive.buffer).lastIndexOf(path);
  new DataView(archive.buffer).setUint32(nameAt - 22, size, true);
}
