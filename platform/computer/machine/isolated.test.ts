import { mkdtempSync, readdirSync, readlinkSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { createTopLevelFolders } from "../files/folder-files";
import { startProgram } from "../programs/program";
import { openTerminal } from "../programs/terminal";
import { canSandbox } from "../start-for-tests";
import { startIsolatedMachine } from "./isolated";
import { LIMITS } from "./limits";
import type { Machine } from "./machine";
import { ShortageWatch } from "./shortage";

const MB = 1024 * 1024;
const NO_RESERVE = { memory: 0, disk: 0 };
/** Keeps 300 MB in a file in memory that no process has mapped. */
const FILL_MEMORY_FILE = `perl -e '$| = 1; $name = "x"; open F, ">&=", syscall(${process.arch === "arm64" ? 279 : 319}, $name, 0);
  print F "x" x 3e7 for 1 .. 10; sleep 20'`;
/** Commands that exceed the limits on System V IPC. Only root can set these limits, so other users are not refused. */
const SYSTEM_V_FLOODS =
  process.getuid?.() === 0
    ? ["ipcmk --shmem 600MiB", "ipcmk --semaphore 32000", "for n in $(seq 40); do ipcmk --queue || exit; done"]
    : [];
const folder = mkdtempSync(join(tmpdir(), "orvane-isolated-"));
afterAll(() => rmSync(folder, { recursive: true }));

describe.runIf(await canSandbox())("a sandbox", () => {
  let machine: Machine;
  beforeAll(async () => {
    createTopLevelFolders(folder);
    machine = await startIsolatedMachine(folder, {
      processes: 50,
      memoryBytes: 200 * MB,
      temporaryBytes: 16 * MB,
      shortages: new ShortageWatch(NO_RESERVE),
    });
  });
  afterAll(() => machine.stop());

  async function run(command: string, environment = {}): Promise<string> {
    const program = startProgram(machine, ["/bin/sh", "-c", command], "/workspace", undefined, environment);
    await program.ended;
    return program.output.text.trim();
  }

  test("lets commands write only to their own folders", async () => {
    const writable = await run(`awk '$4 ~ /^rw/ && $2 !~ /^.\\.setup/ { print $2 }' /proc/mounts | sort | xargs`);
    expect(writable).toBe("/dev/pts /dev/shm /home /opt /run /tmp /var/tmp /workspace");
    expect(await run("echo discarded >/dev/null && whoami && hostname")).toBe("bot\ncomputer");
  });

  test("gives commands no capabilities", async () => {
    const status = await run("grep -E '^(Cap(Inh|Prm|Eff|Amb)|NoNewPrivs)' /proc/self/status | cut -f2");
    expect(status.split("\n").map(Number)).toEqual([0, 0, 0, 0, 1]);
  });

  test("keeps the values of variables out of the list of processes", async () => {
    const environment = { KEY: "it's\nhidden" };
    expect(machine.launch(["true"], "/workspace", environment).args.join()).not.toContain("hidden");
    expect(await run('echo "$KEY"; env | grep ORVANE_VARIABLE', environment)).toBe("it's\nhidden");
  });

  test("gives commands no handles of other terminals", async () => {
    const terminal = openTerminal(machine, "/workspace", {}, () => {});
    const handles = await run("ls /proc/self/fd | xargs"); // `ls` itself opens handle 3.
    terminal.close();
    expect(handles).toBe("0 1 2 3");
  });

  test("keeps the helper for ports out of the host's files", async () => {
    await expect(machine.connect(9)).rejects.toThrow("ECONNREFUSED");
    const [user, files] = (await run("readlink /proc/self/ns/user /proc/self/ns/mnt")).split("\n");
    const namespaceOf = (pid: string, kind: string) => {
      try {
        return readlinkSync(`/proc/${pid}/ns/${kind}`);
      } catch {
        return undefined; // The process has ended.
      }
    };
    const inside = readdirSync("/proc").filter((pid) => /^\d+$/.test(pid) && namespaceOf(pid, "user") === user);
    expect(inside.length).toBeGreaterThan(2); // The init process, its subshell and the helper.
    for (const pid of inside) expect([files, undefined]).toContain(namespaceOf(pid, "mnt"));
  });

  test.each([
    "mkdir /planted",
    "mount -o remount,bind,rw /usr",
    "unshare --user true",
    "cat /etc/shadow",
    "cat /proc/1/environ",
    "test -w /proc/sys/kernel/core_pattern",
    "touch /dev/null",
    ...SYSTEM_V_FLOODS,
  ])("refuses `%s`", async (command) => {
    expect(await run(`(${command}) >/dev/null 2>&1 || echo refused`)).toBe("refused");
  });

  test.each([
    { command: "for n in $(seq 60); do sleep 20 & done; wait", message: "ran more than 50 processes" },
    {
      command: `node -e "const held = Buffer.alloc(3e8, 1); setTimeout(() => held, 20000)"`,
      message: "used more than 200 MB of memory",
    },
    { command: FILL_MEMORY_FILE, message: "used more than 200 MB of memory" },
    { command: "head -c 30M /dev/zero >/tmp/large; sleep 20", message: "wrote more than 16 MB to /tmp" },
  ])("ends a command that $message, and runs the next", async ({ command, message }) => {
    expect(await run(command)).toContain(message);
    expect(await run("sleep 0.6; rm -f /tmp/large; echo next")).toBe("next");
  });

  test("removes the shared memory that ended programs have left", async () => {
    const count = () => run("ipcs --shmems | grep -c ^0x");
    await run("ipcmk --shmem 1MiB");
    expect(await count()).toBe("1");
    await run("for n in $(seq 60); do sleep 20 & done; wait"); // Exceeds the process limit, which ends all programs.
    await expect.poll(count).toBe("0");
  });

  test.each([
    { left: "memory", command: "head -c 400M /dev/zero >/dev/shm/large; sleep 20" },
    { left: "disk", command: "head -c 400M /dev/zero >large; sleep 20" },
  ])("ends a command that uses up the machine's $left", async ({ left, command }) => {
    const own = mkdtempSync(join(folder, "small-"));
    createTopLevelFolders(own);
    const shortages = new ShortageWatch({ ...NO_RESERVE, [left]: Number.MAX_SAFE_INTEGER });
    const small = await startIsolatedMachine(own, { ...LIMITS, shortages });
    const program = startProgram(small, ["/bin/sh", "-c", command], "/workspace");
    await program.ended;
    await small.stop();
    expect(program.output.text).toMatch(new RegExp(`Stopped: .* ${left} had|Stopped: .* ${left} when`));
  });

  test("gives back the disk space that a command only reserved", async () => {
    await run("fallocate -l 100M reserved; echo kept | dd of=reserved bs=1 seek=50000000 conv=notrunc; sync reserved");
    const megabytes = () => run("du -m reserved | cut -f1");
    expect(await megabytes()).toBe("100");
    await run("for n in $(seq 60); do sleep 20 & done; wait"); // Exceeds the process limit, which ends all programs.
    await expect.poll(megabytes).toBe("1");
    expect(await run("tr -d '\\0' <reserved; stat -c %s reserved")).toBe("kept\n104857600");
  });
});
