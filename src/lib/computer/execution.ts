import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import type { ComputerExecution } from "@/lib/records/computer";

export interface ExecutionPlace {
  readonly device: string;
  /** The name of the thread's working directory, without its parent path. */
  readonly folder: string | null;
  /** False if the thread runs on another of the user's computers. True in the cloud. */
  readonly here: boolean;
}

/** This computer's id; null until it is known. */
type ThisPc = Pick<LocalComputerStatus, "deviceId"> | null;

/** Describes where a thread runs, for display. */
export function describeExecutionTarget(execution: ComputerExecution | undefined, thisPc: ThisPc): ExecutionPlace {
  if (!execution) return { device: "Cloud", folder: null, here: true };
  const { deviceId, deviceName, workingDirectory } = execution;
  const here = !deviceId || deviceId === thisPc?.deviceId;
  return {
    device: here ? "This PC" : deviceName || "Another computer",
    folder: workingDirectory ? folderName(workingDirectory) : null,
    here,
  };
}

/** Whether the thread runs on this computer, but has no folder to work in yet. */
export function needsWorkingFolder(execution: ComputerExecution | undefined, thisPc: ThisPc): boolean {
  return execution !== undefined && !execution.workingDirectory && describeExecutionTarget(execution, thisPc).here;
}

/** The last segment of a POSIX or Windows path. */
export function folderName(path: string): string {
  return path.replace(/[\\/]+$/, "").replace(/^.*[\\/]/s, "") || path;
}
