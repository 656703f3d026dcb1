import { afterAll, beforeAll, expect, test } from "vitest";
import { startComputers, type TestedComputers } from "./start-for-tests";

let service: TestedComputers;
beforeAll(async () => {
  service = await startComputers();
});
afterAll(() => service.stop());

test("files and commands meet under the same names, and a computer comes back from sleep with its files", async () => {
  const computer = service.computers.create("ada");
  await computer.files.write("notes/a.txt", "hello\n");
  expect(await computer.run("cat /workspace/notes/*; echo kept >/home/a; exit 3")).toEqual({
    exitCode: 3,
    output: "hello\n",
  });
  await computer.sleep();
  await expect(computer.run("true")).rejects.toThrow("asleep");
  await computer.wake();
  expect((await computer.run("cat a", { folder: "/home" })).output).toBe("kept\n");
});

test("an abort ends a command with all that it started, also what left its group", async () => {
  const computer = service.computers.create("ada");
  const stop = new AbortController();
  const { exitCode, output } = await computer.run("setsid sleep 70 & sleep 71 & echo started; sleep 72", {
    signal: stop.signal,
    onOutput: () => stop.abort(),
  });
  expect({ exitCode, output }).toEqual({ exitCode: null, output: "started\n" });
  expect((await computer.run("ps ax")).output).not.toContain("sleep 7");
});

test("a computer falls asleep when nobody uses it, and work that goes on wakes it", async () => {
  service.faults.replace({ sleep: 10 });
  const computer = service.computers.create("ada");
  await computer.run("sleep 100", { inBackground: true });
  await expect.poll(() => computer.state, { timeout: 3000 }).toBe("asleep");
  service.faults.replace({});
  expect((await computer.run("ps ax")).output).not.toContain("sleep 100");
});
