import { existsSync, mkdtempSync, realpathSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { afterAll, expect, test } from "vitest";
import { createTopLevelFolders } from "../files/folder-files";
import { startProgram } from "../programs/program";
import { startSharedMachine } from "./shared";

const folder = realpathSync(mkdtempSync(join(tmpdir(), "orvane-shared-")));
createTopLevelFolders(folder);
afterAll(() => rmSync(folder, { recursive: true }));

test("without namespaces programs run in the computer's folder, and still end with the machine", async () => {
  const machine = await startSharedMachine(folder, 4870);
  const run = (command: string) => startProgram(machine, ["/bin/sh", "-c", command], "/workspace");
  const short = run("pwd; while :; do touch ../tmp/beat; sleep 0.02; done &");
  await short.ended;
  expect(short.output.text.trim()).toBe(join(folder, "workspace"));
  await expect.poll(() => existsSync(join(folder, "tmp/beat"))).toBe(true);
  await expect(machine.connect(4870)).rejects.toThrow("the platform's own");
  const long = run("sleep 50");
  await machine.stop();
  await long.ended;
  rmSync(join(folder, "tmp/beat"));
  await wait(100);
  expect(existsSync(join(folder, "tmp/beat"))).toBe(false);
});
