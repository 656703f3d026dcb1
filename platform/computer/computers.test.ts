import { readdirSync, readFileSync } from "node:fs";
import { afterAll, beforeAll, expect, test } from "vitest";
import { canSandbox, startComputers, type TestedComputers } from "./start-for-tests";

let service: TestedComputers;
beforeAll(async () => {
  service = await startComputers();
});
afterAll(() => service.stop());

test.runIf(await canSandbox())("file calls and commands see the same paths, and files survive sleep", async () => {
  const computer = service.computers.create("ada");
  await computer.files.write("notes/a.txt", "hello\n");
  expect(await computer.run("cat /workspace/notes/*; echo kept >/home/a; exit 3")).toEqual({
    exitCode: 3,
    output: "hello\n",
  });
  await computer.sleep();
  await expect(computer.run("true")).rejects.toThrow("asleep");
  await computer.wake();
  // The command's standard input is empty.
  expect((await computer.run("cat a - <&2", { folder: "/home" })).output).toBe("kept\n");
});

test("an abort kills a command and all its descendants, even those that left its process group", async () => {
  const computer = service.computers.create("ada");
  const stop = new AbortController();
  const { exitCode, output } = await computer.run("setsid sleep 70 & sleep 71 & echo started; sleep 72", {
    signal: stop.signal,
    onOutput: () => stop.abort(),
  });
  expect({ exitCode, output }).toEqual({ exitCode: null, output: "started\n" });
  // Look only for the processes of this test: without a sandbox, the list includes those of other tests.
  expect((await computer.run("ps ax")).output).not.toMatch(/sleep 7[012]/);
});

test("an idle computer falls asleep, and the next command wakes it", async () => {
  service.faults.replace({ sleep: 10 });
  const computer = service.computers.create("ada");
  await computer.run("sleep 73", { inBackground: true });
  await expect.poll(() => computer.state).toBe("asleep");
  service.faults.replace({});
  expect((await computer.run("ps ax")).output).not.toContain("sleep 73");
});

// Root ignores the permissions, so this test can fail only for other users.
test("a computer can be deleted even if programs have write-protected folders in it, as Go does", async () => {
  const computer = service.computers.create("ada");
  await computer.run("mkdir -p go/tea && touch go/tea/leaf && chmod 500 go/tea && chmod 0 go");
  // Enough other folders that their deletion is still in progress when the first attempt fails.
  await computer.run("mkdir -p node_modules/{1..200}/{a,b}/lib && touch node_modules/{1..200}/{a,b}/lib/{1,2}");
  await service.computers.remove(computer.id);
  expect(service.computers.byId(computer.id)).toBeUndefined();
});

test.runIf(process.platform === "linux")("other users cannot learn a computer's id from its processes", async () => {
  const computer = service.computers.create("ada");
  await computer.run("sleep 100", { inBackground: true });
  const publicFiles = readdirSync("/proc").flatMap((pid) => [`/proc/${pid}/cmdline`, `/proc/${pid}/mountinfo`]);
  const revealing = publicFiles.filter((file) => {
    try {
      return readFileSync(file, "latin1").includes(computer.id);
    } catch {
      return false;
    }
  });
  expect(revealing).toEqual([]);
});
