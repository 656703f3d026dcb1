import { afterEach, expect, test, vi } from "vitest";
import { retryWhileComputerWakes } from "./retry-while-waking";

afterEach(() => vi.useRealTimers());

test("a file read is retried while the computer wakes, until a deadline", async () => {
  vi.useFakeTimers();
  const asleep = Object.assign(new Error("Bad gateway"), { status: 502 });
  const answers = [asleep, new Error("Runtime not ready (stage: starting)"), "file"];
  const read = retryWhileComputerWakes(async () => {
    const answer = answers.shift();
    if (answer instanceof Error) throw answer;
    return answer;
  });
  await vi.advanceTimersByTimeAsync(6000);
  expect(await read).toBe("file");
  await expect(retryWhileComputerWakes(() => Promise.reject(new Error("No such file")))).rejects.toThrow(
    "No such file",
  );

  const late = expect(retryWhileComputerWakes(() => Promise.reject(asleep))).rejects.toMatchObject({ status: 503 });
  await vi.advanceTimersByTimeAsync(150_000);
  await late;
});
