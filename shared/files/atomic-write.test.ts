import { expect, test, vi } from "vitest";
import { removeWithRetry, renameWithRetry } from "./atomic-write";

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
