import { chmod, mkdtemp, readdir, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { removeWithRetry, renameWithRetry, replaceFile } from "./atomic-write";

const systemError = (code: string) => Object.assign(new Error(code), { code });

test.each([
  { code: "EBUSY", waits: [40, 80, 120, 200, 300, 400, 500] },
  { code: "ENOSPC", waits: [] },
])("a rename that keeps failing with $code is retried after $waits", async ({ code, waits }) => {
  const rename = vi.fn().mockRejectedValue(systemError(code));
  const wait = vi.fn();
  await expect(renameWithRetry("a", "b", { rename, wait })).rejects.toThrow(code);
  expect(wait.mock.calls.flat()).toEqual(waits);
  expect(rename).toHaveBeenCalledTimes(waits.length + 1);
});

test("a remove succeeds once the other program lets go of the file", async () => {
  const remove = vi.fn().mockRejectedValueOnce(systemError("EPERM"));
  await removeWithRetry("a", { remove, wait: vi.fn() });
  expect(remove).toHaveBeenCalledTimes(2);
});

test.skipIf(process.platform === "win32").each([0o600, 0o755])(
  "a replaced file keeps its permissions (%o), and nobody else can read the new content before",
  async (mode) => {
    const folder = await mkdtemp(join(tmpdir(), "orvane-replace-"));
    const modes = async () =>
      Promise.all((await readdir(folder)).sort().map(async (name) => (await stat(join(folder, name))).mode & 0o777));
    const file = join(folder, "file");
    await writeFile(file, "old");
    await chmod(file, mode);
    let meanwhile: number[] = [];
    const mayReplace = async () => {
      meanwhile = await modes();
      return true;
    };
    await replaceFile(file, "new", { mayReplace });
    expect(await modes()).toEqual([mode]);
    expect(meanwhile).toEqual([mode, mode]);
    await rm(folder, { recursive: true });
  },
);
