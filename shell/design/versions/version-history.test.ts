import fs from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { serializeManifest } from "@shared/design/manifest";
import { afterEach, beforeEach, expect, test } from "vitest";
import { createDesignHistory } from "./version-history";

let folder: string;
let time: number;

const path = (name: string) => join(folder, "design", name);
const history = (limits?: { maxVersions?: number; maxBytes?: number }) =>
  createDesignHistory({ resolveFolder: async () => folder, now: () => time, ...limits });

function writeDesign(boards: Record<string, string>, tokens?: string): void {
  fs.mkdirSync(path("artboards"), { recursive: true });
  const artboards = Object.keys(boards).map((id) => ({ id, name: id.toUpperCase() }));
  fs.writeFileSync(path("design.json"), serializeManifest({ pages: [{ id: "page", artboards }] }));
  for (const [id, text] of Object.entries(boards)) {
    fs.writeFileSync(path(`artboards/${id}.json`), JSON.stringify({ id: "root", children: [{ id: "text", text }] }));
  }
  if (tokens !== undefined) fs.writeFileSync(path("tokens.css"), tokens);
}

beforeEach(() => {
  folder = fs.realpathSync(fs.mkdtempSync(join(tmpdir(), "orvane-versions-")));
  time = Date.UTC(2026, 10, 2, 15, 30, 12, 45);
  writeDesign({ home: "one", about: "two" });
});
afterEach(() => fs.rmSync(folder, { recursive: true }));

test("saves what changed, once, and reads a version back", async () => {
  const { save, list, read } = history();
  const [first, second] = await Promise.all([save(folder, { kind: "auto" }), save(folder, {})]);
  expect(first).toMatchObject({ id: "20261102-153012-045", kind: "auto", boards: 2, changes: { first: true } });
  expect(second).toBeNull();
  expect(await save(folder, { kind: "named", name: "  Before\n\tlaunch " })).toMatchObject({
    id: "20261102-153012-045-2",
    name: "Before launch",
    changes: { first: false, edited: [] },
  });
  await expect(save(folder, { kind: "named", name: " \n" })).rejects.toThrow("Give the version a name");

  time += 1000;
  writeDesign({ home: "new words", pricing: "three" }, ":root { --ink: #000; }");
  const changes = {
    first: false,
    added: ["PRICING"],
    edited: ["HOME"],
    removed: ["ABOUT"],
    tokens: true,
    pages: false,
  };
  expect(await save(folder, { kind: "no such kind" })).toMatchObject({ kind: "auto", changes });
  expect((await list(folder)).map(({ name, kind }) => name ?? kind)).toEqual(["auto", "Before launch", "auto"]);

  const content = await read(folder, first?.id);
  expect(content.artboards.about?.children?.[0]?.text).toBe("two");
  expect(content.tokens).toBe("");
  for (const id of ["../..", "20261102-153012-045/.."]) await expect(read(folder, id)).rejects.toThrow("is invalid");
  await expect(read(folder, "20261102-153012-999")).rejects.toThrow("is gone");
});

test("keeps named versions longest and always the newest", async () => {
  const { save, list } = history({ maxVersions: 3 });
  for (const name of ["", "a", "", "b", "c", ""]) {
    time += 1000;
    writeDesign({ home: String(time) });
    await save(folder, name ? { kind: "named", name } : { kind: "agent" });
  }
  expect((await list(folder)).map(({ name }) => name)).toEqual([null, "c", "b"]);
  time += 1000;
  writeDesign({ home: "last" });
  await history({ maxBytes: 1 }).save(folder, {});
  expect(await list(folder)).toHaveLength(1);
});

test("survives damaged versions and saves that were cut short", async () => {
  const { save, list, read } = history();
  const first = (await save(folder, {}))?.id ?? "";
  const content = path(`.history/${first}/files.json.gz`);
  fs.mkdirSync(path(".history/20261102-153013-000.77.tmp"));
  fs.mkdirSync(path(".history/20261102-153014-000"));

  fs.writeFileSync(content, "not gzip");
  await expect(read(folder, first)).rejects.toThrow("That version is broken: ");
  fs.writeFileSync(content, gzipSync(Buffer.alloc(65 * 1024 ** 2))); // Decompresses to more than the allowed size.
  await expect(read(folder, first)).rejects.toThrow("That version is broken: ");
  fs.writeFileSync(content, gzipSync("[]"));
  await expect(read(folder, first)).rejects.toThrow("That version is broken");

  writeDesign({ home: "changed" });
  time += 5000;
  expect(await save(folder, {})).toMatchObject({ changes: { first: true } });
  expect(await list(folder)).toHaveLength(2);
  expect(fs.readdirSync(path(".history")).filter((name) => name.endsWith(".tmp"))).toEqual([]);
});

test("neither reads nor writes through links, and refuses what it could not read back", async () => {
  const { save, list } = history();
  const outside = fs.mkdtempSync(join(tmpdir(), "orvane-outside-"));
  fs.symlinkSync(outside, path(".history"));
  await expect(save(folder, {})).rejects.toThrow("link to another folder");
  await expect(list(folder)).rejects.toThrow("link to another folder");
  expect(fs.readdirSync(outside)).toEqual([]);
  fs.rmSync(path(".history"));
  fs.rmSync(outside, { recursive: true });

  fs.writeFileSync(path("artboards/home.json"), " ".repeat(2 * 1024 ** 2 + 1));
  await expect(save(folder, {})).rejects.toThrow("home.json is too large to keep in the history");
  fs.rmSync(path("artboards/home.json"));
  fs.symlinkSync("/etc/hostname", path("artboards/home.json"));
  await expect(save(folder, {})).rejects.toThrow("link to another file");
  expect(await list(folder)).toEqual([]);
});
