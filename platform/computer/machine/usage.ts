import { execFile } from "node:child_process";
import { readdirSync, readFileSync, readlinkSync } from "node:fs";

/**
 * Prints the inode and the size in blocks of 512 bytes of each memory file that the processes in the arguments have
 * open.
 */
const LIST_MEMORY_FILES = `find "$@" -lname '/memfd:*' -exec stat -L -c '%i %b' {} + 2>/dev/null | sort -u`;

/** The maximum time for listing memory files. A program can open so many files that it would take long. */
const LISTING_TIMEOUT_MS = 1000;

/** The memory of a sandbox's processes that the kernel cannot reclaim, in bytes. Mapped files are excluded. */
export interface MemoryUsage {
  readonly private: number;
  /** The shared memory that each process has mapped. */
  readonly shared: number;
}

/**
 * Returns the `/proc` folders of a sandbox's processes. Selects them by namespace, because in a container the sandbox's
 * `/proc` also lists the processes of the host.
 */
export function processesOf(initPid: number): string[] {
  const proc = `/proc/${initPid}/root/proc`;
  const namespaceOf = (folder: string) => readUnlessEnded(() => readlinkSync(`${folder}/ns/pid`));
  const own = namespaceOf(`/proc/${initPid}`);
  return (readUnlessEnded(() => readdirSync(proc)) ?? [])
    .filter((name) => /^\d+$/.test(name))
    .map((name) => `${proc}/${name}`)
    .filter((folder) => namespaceOf(folder) === own);
}

export function memoryOf(processes: readonly string[]): MemoryUsage {
  const usage = { private: 0, shared: 0 };
  for (const folder of processes) {
    const status = readUnlessEnded(() => readFileSync(`${folder}/status`, "latin1")) ?? "";
    for (const [, name, size] of status.matchAll(/^(RssAnon|RssShmem|VmSwap):\s+(\d+) kB/gm))
      usage[name === "RssShmem" ? "shared" : "private"] += Number(size) * 1024;
  }
  return usage;
}

/** Returns the shared memory of all programs on the machine, in bytes, including memory files. */
export function sharedMemoryInUse(): number {
  const size = /^Shmem:\s+(\d+) kB/m.exec(readFileSync("/proc/meminfo", "latin1"))?.[1];
  return size === undefined ? Number.POSITIVE_INFINITY : Number(size) * 1024;
}

/** Returns the size of the memory files (`memfd_create`) of the processes. They take memory without being mapped. */
export async function memoryFilesOf(processes: readonly string[]): Promise<number> {
  const folders = processes.map((folder) => `${folder}/fd`);
  const sizes = await outputOf("/bin/sh", ["-c", LIST_MEMORY_FILES, "sh", ...folders], LISTING_TIMEOUT_MS);
  return sizes.split("\n").reduce((sum, line) => sum + (Number(line.split(" ")[1]) || 0) * 512, 0);
}

/** Returns how much the processes have written to disks, including their children that have ended. */
export function bytesWrittenBy(processes: readonly string[]): number {
  return processes.reduce((sum, folder) => {
    const counters = readUnlessEnded(() => readFileSync(`${folder}/io`, "latin1")) ?? "";
    return sum + Number(/^write_bytes: (\d+)/m.exec(counters)?.[1] ?? 0);
  }, 0);
}

/** Runs a program and returns what it prints, even if it fails or takes too long. */
export async function outputOf(program: string, parameters: readonly string[], timeout = 0): Promise<string> {
  try {
    return await new Promise((resolve) => execFile(program, parameters, { timeout }, (_, output) => resolve(output)));
  } catch {
    return ""; // `execFile` throws if the system has no memory for another process.
  }
}

function readUnlessEnded<Result>(read: () => Result): Result | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}
