import koffi from "koffi";

/**
 * On Windows, a job object contains a process and all its descendants, including detached ones, and can end them
 * together. Import this module only on Windows, because it needs koffi.
 */

const KILL_ON_CLOSE = 0x2000;
/** Allows processes to leave the job. Apps that a bot opens for the user do so, in order to outlive the worker. */
const BREAKAWAY_OK = 0x0800;
const MAY_JOIN_AND_END = 0x0101;
const EXTENDED_LIMITS = { kind: 9, size: 144, flagsAt: 16 };
const PROCESS_LIST = { kind: 3, headerSize: 8, maxProcesses: 4096 };

const kernel32 = koffi.load("kernel32.dll");
const CreateJob = kernel32.func("void * __stdcall CreateJobObjectW(void *attributes, str16 name)");
const SetJob = kernel32.func(
  "int __stdcall SetInformationJobObject(void *job, int kind, const void *value, uint32_t size)",
);
const QueryJob = kernel32.func(
  "int __stdcall QueryInformationJobObject(void *job, int kind, void *value, uint32_t size, void *length)",
);
const AssignProcess = kernel32.func("int __stdcall AssignProcessToJobObject(void *job, void *process)");
const TerminateJob = kernel32.func("int __stdcall TerminateJobObject(void *job, uint32_t code)");
const GetCurrentProcess = kernel32.func("void * __stdcall GetCurrentProcess()");
const OpenProcess = kernel32.func("void * __stdcall OpenProcess(uint32_t access, int inherits, uint32_t pid)");
const CloseHandle = kernel32.func("int __stdcall CloseHandle(void *handle)");

const jobs = new Map<string, unknown>();

/** Makes Windows end all child processes when this process ends for any reason. */
export function endChildrenWithProcess(): void {
  AssignProcess(createJob(), GetCurrentProcess());
}

/** Adds a newly started process to the job of its task. */
export function joinJob(task: string, pid: number): void {
  const job = jobs.get(task) ?? createJob();
  jobs.set(task, job);
  const process = OpenProcess(MAY_JOIN_AND_END, 0, pid);
  if (!process) return; // The process has already ended.
  AssignProcess(job, process);
  CloseHandle(process);
}

/** Ends the processes of a task and its subtasks. Returns their ids. */
export function endJobs(task: string): number[] {
  const ended = [...jobs].filter(([name]) => name === task || name.startsWith(`${task}/`));
  return ended.flatMap(([name, job]) => {
    const pids = processesIn(job);
    TerminateJob(job, 1);
    CloseHandle(job);
    jobs.delete(name);
    return pids;
  });
}

function createJob(): unknown {
  const job = CreateJob(null, null);
  const limits = Buffer.alloc(EXTENDED_LIMITS.size);
  limits.writeUInt32LE(KILL_ON_CLOSE | BREAKAWAY_OK, EXTENDED_LIMITS.flagsAt);
  SetJob(job, EXTENDED_LIMITS.kind, limits, limits.length);
  return job;
}

function processesIn(job: unknown): number[] {
  const { kind, headerSize, maxProcesses } = PROCESS_LIST;
  const list = Buffer.alloc(headerSize + 8 * maxProcesses);
  if (!QueryJob(job, kind, list, list.length, null)) return [];
  const count = list.readUInt32LE(4);
  return Array.from({ length: count }, (_, at) => Number(list.readBigUInt64LE(headerSize + 8 * at)));
}
