import {
  chmodSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { removeWithRetry, renameWithRetry, replaceFile, writeFileAtomically } from "./atomic-write";

vi.mock("node:fs", { spy: true });
vi.mock("node:fs/promises", { spy: true });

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

test("a file that another program briefly holds is still replaced", () => {
  const file = join(temporaryFolder(), "state.json");
  writeFileAtomically(file, "old");
  vi.mocked(renameSync).mockImplementationOnce(() => {
    throw systemError("EPERM");
  });
  writeFileAtomically(file, "new");
  expect(readFileSync(file, "utf8")).toBe("new");
});

test("a user's file keeps its permissions, and its content if the disk is full", async () => {
  const folder = temporaryFolder();
  const file = join(folder, "deploy.sh");
  writeFileSync(file, "old");
  for (const mode of [0o775, 0o600]) {
    chmodSync(file, mode);
    // Other users must not be able to read a private file while it is being replaced.
    const mayReplace = async () =>
      readdirSync(folder).every((name) => (statSync(join(folder, name)).mode & 0o777) === mode);
    expect(await replaceFile(file, `new ${mode}`, { mayReplace })).toBe(true);
    expect([readFileSync(file, "utf8"), statSync(file).mode & 0o777]).toEqual([`new ${mode}`, mode]);
  }
  vi.mocked(writeFile).mockImplementationOnce(async (path) => {
    writeFileSync(String(path), "ne");
    throw systemError("ENOSPC");
  });
  await expect(replaceFile(file, "newer")).rejects.toThrow("ENOSPC");
  expect([readFileSync(file, "utf8"), readdirSync(folder)]).toEqual([`new ${0o600}`, ["deploy.sh"]]);
});

function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "atomic-write-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}
