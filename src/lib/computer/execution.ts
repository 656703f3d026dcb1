import type { ComputerExecution } from "@/lib/records/computer";

export interface ExecutionPlace {
  readonly device: string;
  /** The last part of the working folder. */
  readonly folder: string | null;
  /** On the computer that the person sits at. */
  readonly here: boolean;
}

/** Where a thread works, in words. `deviceId` is this computer's own, where it has one. */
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
