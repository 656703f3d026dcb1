import {
  chmodSync,
  chownSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { type FileHandle, open } from "node:fs/promises";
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
  beforeNextFlush(() => {
    throw systemError("ENOSPC");
  });
  await expect(replaceFile(file, "newer")).rejects.toThrow("ENOSPC");
  expect([readFileSync(file, "utf8"), readdirSync(folder)]).toEqual([`new ${0o600}`, ["deploy.sh"]]);
});

test.runIf(process.getuid?.() === 0)("a file that another user or group owns stays theirs", async () => {
  const file = join(temporaryFolder(), "team.txt");
  writeFileSync(file, "old");
  chownSync(file, 1234, 5678);
  chmodSync(file, 0o640);
  const describe = () => {
    const { uid, gid, mode } = statSync(file);
    return [readFileSync(file, "utf8"), uid, gid, mode & 0o777];
  };
  await replaceFile(file, "new");
  expect(describe()).toEqual(["new", 1234, 5678, 0o640]);
  // If the new file cannot get the old file's group, it must lose the group permissions: they would apply to another
  // group.
  beforeNextFlush((_path, draft) => vi.spyOn(draft, "chown").mockRejectedValue(systemError("EPERM")));
  await replaceFile(file, "newer");
  expect(describe()).toEqual(["newer", 0, process.getgid?.(), 0o600]);
});

test("a link that replaces the draft does not change its target", async () => {
  const folder = temporaryFolder();
  const [file, outside] = [join(folder, "shared.sh"), join(folder, "outside")];
  writeFileSync(file, "old");
  chmodSync(file, 0o777);
  writeFileSync(outside, "secret", { mode: 0o600 });
  beforeNextFlush((draft) => {
    rmSync(draft);
    symlinkSync(outside, draft);
  });
  await replaceFile(file, "new");
  expect([readFileSync(outside, "utf8"), statSync(outside).mode & 0o777]).toEqual(["secret", 0o600]);
});

/** Calls `interfere` when the next draft has been written, but not yet flushed. */
function beforeNextFlush(interfere: (path: string, draft: FileHandle) => void): void {
  vi.mocked(open).mockImplementationOnce(async (path, ...options) => {
    const { open } = await vi.importActual<typeof import("node:fs/promises")>("node:fs/promises");
    const draft = await open(path, ...options);
    vi.spyOn(draft, "sync").mockImplementationOnce(async () => interfere(String(path), draft));
    return draft;
  });
}

function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "atomic-write-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}
