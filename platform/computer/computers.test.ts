import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { Faults } from "../faults/faults";
import type { Platform } from "../platform";
import { openCollection } from "../records/collection";
import { openComputers } from "./computers";

const folder = mkdtempSync(join(tmpdir(), "orvane-computers-"));
const platform: Platform = {
  folder,
  address: "http://127.0.0.1:1",
  pageAddress: "http://localhost:1",
  faults: new Faults(),
  authenticate: () => undefined,
  records: (name, schema) => openCollection(join(folder, "records"), name, schema),
};
const computers = openComputers(platform, () => () => new Response());

afterAll(async () => {
  console.time("stop");
  await computers.stop?.();
  console.timeEnd("stop");
  rmSync(folder, { recursive: true, force: true });
});

test("files and commands meet under the same names, and a computer comes back from sleep with its files", async () => {
  const computer = computers.create("ada");
  await computer.files.write('notes/it\'s "1" #2 100%.txt', "hello\n");
  expect(await computer.run("cat /workspace/notes/*; echo kept >/home/a; exit 3")).toEqual({
    exitCode: 3,
    output: "hello\n",
  });
  await computer.sleep();
  await expect(computer.run("true")).rejects.toThrow("asleep");
  await computer.wake();
  expect(computers.byId(computer.id)).toBe(computer);
  expect((await computer.run("cat a", { folder: "/home" })).output).toBe("kept\n");
});

test("an abort ends a command with all that it started, also what left its group", async () => {
  const computer = computers.create("ada");
  const stop = new AbortController();
  const { exitCode, output } = await computer.run("setsid sleep 70 & sleep 71 & echo started; sleep 72", {
    signal: stop.signal,
    onOutput: () => stop.abort(),
  });
  expect({ exitCode, output }).toEqual({ exitCode: null, output: "started\n" });
  expect((await computer.run("ps ax")).output).not.toContain("sleep 7");
});
