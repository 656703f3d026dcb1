import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync } from "node:fs";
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
