import {
  chmodSync,
  existsSync,
  linkSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setImmediate as turn } from "node:timers/promises";
import { afterEach, beforeEach, expect, test } from "vitest";
import { type FolderFiles, filesIn } from "./folder-files";

let system: string;
let files: FolderFiles;

/** The computer's folder has a sibling, "outside", which no file call may ever reach. */
beforeEach(() => {
  system = mkdtempSync(join(tmpdir(), "orvane-files-"));
  mkdirSync(join(system, "computer/workspace"), { recursive: true });
  mkdirSync(join(system, "computer/tmp"));
  mkdirSync(join(system, "outside"));
  writeFileSync(join(system, "outside/secret"), "secret");
  files = filesIn(join(system, "computer"));
});
afterEach(() => rmSync(system, { recursive: true }));

test.each([
  "../../outside/secret",
  "notes/../../../outside/secret",
  "/workspace/../../outside/secret",
  "/etc/hostname",
  "/",
  "out/secret",
  "further/secret",
  "secret",
  "secret\0",
])("no call escapes the computer's folders: %j", async (path) => {
  const workspace = join(system, "computer/workspace");
  symlinkSync(join(system, "outside"), join(workspace, "out"));
  symlinkSync("../../outside", join(workspace, "further"));
  symlinkSync("../../outside/secret", join(workspace, "secret"));
  await files.write("mine", "mine");

  await expect(files.read(path)).rejects.toThrow();
  await expect(files.write(path, "changed")).rejects.toThrow();
  await files.remove(path).catch(() => {});
  await files.rename("mine", path).catch(() => {});
  await files.rename(path, "taken").catch(() => {});
  await files.makeFolder(`${path}/new`).catch(() => {});
  expect(readdirSync(system).sort()).toEqual(["computer", "outside"]);
  expect(readdirSync(join(system, "outside"))).toEqual(["secret"]);
  expect(readFileSync(join(system, "outside/secret"), "utf8")).toBe("secret");
});

test("swapping a folder for a symlink during a call does not escape the computer", async () => {
  const swapped = join(system, "computer/workspace/swapped");
  let isOver = false;
  const replaceSwapped = (make: () => void) => {
    rmSync(swapped, { recursive: true, force: true });
    try {
      make();
    } catch {
      // A concurrent write has just recreated the folder.
    }
    return turn();
  };
  const swapping = (async () => {
    while (!isOver) {
      await replaceSwapped(() => symlinkSync(join(system, "outside"), swapped));
      await replaceSwapped(() => {
        mkdirSync(swapped);
        writeFileSync(join(swapped, "secret"), "inside");
      });
    }
  })();
  const read: string[] = [];
  for (let round = 0; round < 40; round++) {
    await files.read("swapped/secret").then(
      (bytes) => read.push(bytes.toString()),
      () => {},
    );
    await files.write("swapped/secret", "changed").catch(() => {});
    await files.remove("swapped/secret").catch(() => {});
  }
  isOver = true;
  await swapping;
  expect(read).not.toContain("secret");
  expect(readFileSync(join(system, "outside/secret"), "utf8")).toBe("secret");
});

test("a listing has the size and time of its files", async () => {
  await files.write("a.txt", "one");
  await files.makeFolder("b");
  const [file, folder] = await files.list(".");
  expect(file).toMatchObject({ size: 3, modified: statSync(join(system, "computer/workspace/a.txt")).mtimeMs });
  expect(folder).not.toHaveProperty("size");
});

test("symlinks resolve against the computer's root, and remove deletes only the link", async () => {
  await files.write("/tmp/data/a.txt", "one");
  symlinkSync("/tmp/data", join(system, "computer/workspace/data"));
  await files.write("data/a.txt", "two");
  expect((await files.read("/tmp/data/a.txt")).toString()).toBe("two");
  expect(await files.list(".")).toMatchObject([{ name: "data", absolute: "/workspace/data", type: "directory" }]);
  await files.remove("data");
  expect([await files.exists("data"), await files.exists("/tmp/data/a.txt")]).toEqual([false, true]);
});

test("a write that a crash or a full disk ends leaves the old file, because it never changes that one", async () => {
  const workspace = join(system, "computer/workspace");
  await files.write("run.sh", "old");
  chmodSync(join(workspace, "run.sh"), 0o755);
  linkSync(join(workspace, "run.sh"), join(workspace, "same"));
  symlinkSync("run.sh", join(workspace, "link"));
  await files.write("link", "new");
  expect((await files.read("run.sh")).toString()).toBe("new");
  expect((await files.read("same")).toString()).toBe("old");
  expect(lstatSync(join(workspace, "link")).isSymbolicLink()).toBe(true);
  expect(lstatSync(join(workspace, "run.sh")).mode & 0o777).toBe(0o755);
  // The temporary file cannot have a name that is even longer, so this write fails like one on a full disk.
  await expect(files.write("n".repeat(250), "new")).rejects.toThrow();
  expect(readdirSync(workspace).sort()).toEqual(["link", "run.sh", "same"]);
});

test("remove deletes a folder recursively, but never a top-level folder", async () => {
  await files.write("a/b/c.txt", "");
  await files.write("a/d.txt", "");
  await files.remove("a");
  await expect(files.remove("/workspace")).rejects.toThrow("stays");
  await expect(files.remove("a")).rejects.toThrow("Not found: a");
  expect(existsSync(join(system, "computer/workspace"))).toBe(true);
  expect(await files.list(".")).toEqual([]);
});
