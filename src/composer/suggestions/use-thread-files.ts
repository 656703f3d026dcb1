import { useCallback } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { describeExecutionTarget } from "@/lib/computer/execution";
import { useLocalComputerStatus } from "@/lib/computer/this-pc-status";
import { useLoading } from "@/lib/loading/use-loading";
import type { ComputerExecution } from "@/lib/records/computer";
import type { ThreadFile } from "./thread-files";

const NO_FILES: readonly ThreadFile[] = [];

/**
 * The files of a thread that works on this computer. They are listed again whenever the user starts a mention, because
 * bots create files; until then, the previous list is used.
 */
export function useThreadFiles(execution: ComputerExecution | undefined, isMentioning: boolean): readonly ThreadFile[] {
  const status = useLocalComputerStatus();
  const isHere = execution !== undefined && describeExecutionTarget(execution, status).here;
  const folders = isHere ? [execution.workingDirectory, ...(execution.additionalFolders ?? [])].filter(Boolean) : [];
  const key = folders.length > 0 ? JSON.stringify(folders) : "";
  const list = useCallback(async () => {
    const thisPc = desktopBridge()?.localComputer;
    return key && thisPc ? thisPc.listFiles(JSON.parse(key)) : NO_FILES;
  }, [key]);
  return useLoading(list, { isEnabled: isMentioning }).loaded.value ?? NO_FILES;
}
