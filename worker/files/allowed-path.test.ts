import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { nearestFolder, resolveAllowedPath } from "./allowed-path";

test("a path on the network is not even looked up outside the shared folders", async () => {
  const root = realpathSync(mkdtempSync(join(tmpdir(), "orvane-allowed-")));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const [shared, link] = [join(root, "shared"), join(root, "link")];
  mkdirSync(shared);
  symlinkSync(shared, link);
  const checkPath = (path: string) =>
    resolveAllowedPath(path, { approved: [shared], ofThread: [shared], dataFolder: undefined }).catch(
      ({ code }) => code,
    );
  // On Windows, a path that starts with two slashes refers to another computer. Links must be resolved to find their
  // targets.
  expect(await Promise.all([link, `/${link}`, `/${shared}`].map(checkPath))).toEqual([shared, "NOT_SHARED", shared]);
  // The permission request names the nearest existing folder. Network paths are not looked up before the user agrees.
  const missing = [join(root, "a/b"), `/${root}/a/b`, `/${shared}/a/b`];
  const asked = await Promise.all(missing.map((path) => nearestFolder(path, [shared])));
  expect(asked).toEqual([root, `/${root}/a/b`, `/${shared}`]);
});

test("a link to a file outside the shared folders is reported with its target, which the user can then share", async () => {
  const root = realpathSync(mkdtempSync(join(tmpdir(), "orvane-allowed-")));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const [shared, file] = [join(root, "shared"), join(root, "notes.txt")];
  mkdirSync(shared);
  writeFileSync(file, "");
  symlinkSync(file, join(shared, "link"));
  symlinkSync(root, join(shared, "folder"));
  const checkPath = (path: string) =>
    resolveAllowedPath(path, { approved: [shared], ofThread: [shared], dataFolder: undefined });
  await expect(checkPath(join(shared, "link"))).rejects.toMatchObject({
    code: "INVALID_ARGUMENTS",
    message: expect.stringContaining(`is a link to ${file}`),
  });
  // These paths are reported as not shared, so that the platform asks the user for their folder.
  for (const path of [file, join(shared, "folder"), join(shared, "folder/notes.txt")])
    await expect(checkPath(path)).rejects.toMatchObject({ code: "NOT_SHARED" });
});
