import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { afterEach, beforeEach, expect, test } from "vitest";
import { defaultSaveName, putUnderFreeName } from "./free-name";
import { withSavableFile } from "./savable-file";

let home: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), "orvane-files-"));
});
afterEach(() => rmSync(home, { recursive: true }));

test("concurrent saves under one name get distinct names", async () => {
  const createFile = (name: string) => putUnderFreeName(home, name, (path) => writeFile(path, name, { flag: "wx" }));
  await Promise.all(["a.tar.gz", "a.tar.gz", "../x/a.tar.gz", "Makefile", "Makefile", ".env", ".env"].map(createFile));
  expect(readdirSync(home).sort()).toEqual(
    [".env", ".env (1)", "Makefile", "Makefile (1)", "a.tar (1).gz", "a.tar (2).gz", "a.tar.gz"].sort(),
  );
  expect(defaultSaveName(home, "Makefile")).toBe("Makefile (2)");
  expect(defaultSaveName(home, "new.txt")).toBe("new.txt");
});

test("only a file inside the bots' folder is copied, even if it is swapped after the check", async () => {
  const bots = join(home, ".opennibbbot");
  const file = join(bots, "a b.txt");
  const copyFile = (path: unknown, before = () => {}) =>
    withSavableFile(path, home, async ({ name, copyTo }) => {
      before();
      await copyTo(join(home, name));
    }).catch((error) => error.message);

  expect(await copyFile(file)).toBe("Only files created by your bots can be saved");
  mkdirSync(join(bots, "folder"), { recursive: true });
  mkdirSync(`${bots}-other`);
  writeFileSync(file, "right");
  writeFileSync(`${bots}-other/secret`, "wrong");
  symlinkSync(`${bots}-other/secret`, join(bots, "link"));

  const replaceByLink = () => {
    rmSync(file);
    symlinkSync(`${bots}-other/secret`, file);
  };
  expect(await copyFile(pathToFileURL(file).href, replaceByLink)).toBeUndefined();
  expect(readFileSync(join(home, "a b.txt"), "utf8")).toBe("right");

  const refusals = await Promise.all(
    [" ", 5, "a b.txt", "file://%", `${bots}/link`, `${bots}/../x`, `${bots}/folder`].map((path) => copyFile(path)),
  );
  expect(refusals).toEqual([
    "A file path is required",
    "A file path is required",
    "That file path is invalid",
    "That file path is invalid",
    "Only files created by your bots can be saved",
    "That file no longer exists",
    "That path is not a file",
  ]);
});
