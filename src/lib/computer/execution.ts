import type { ComputerExecution } from "@/lib/records/computer";

export interface ExecutionPlace {
  readonly device: string;
  /** The last segment of the working directory. */
  readonly folder: string | null;
  /** False if the thread runs on another of the user's computers. */
  readonly here: boolean;
}

/** Describes where a thread runs, for display. `deviceId` is this computer's id, if it has one. */
export function describeExecutionTarget(execution?: ComputerExecution, deviceId?: string): ExecutionPlace {
  if (!execution) return { device: "Cloud", folder: null, here: true };
  const here = !execution.deviceId || execution.deviceId === deviceId;
  const path = execution.workingDirectory;
  const folder = path?.replace(/[\\/]+$/, "").replace(/^.*[\\/]/s, "");
  return {
    device: here ? "This PC" : execution.deviceName || "Another computer",
    folder: folder || path || null,
    here,
  };
}
