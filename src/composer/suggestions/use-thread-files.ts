import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { describeExecutionTarget } from "@/lib/computer/execution";
import { useLocalComputerStatus } from "@/lib/computer/this-pc-status";
import type { ComputerExecution } from "@/lib/records/computer";
import type { ThreadFile } from "./thread-files";

const NO_FILES: readonly ThreadFile[] = [];

/**
 * The files of a thread that works on this computer. Lists them anew whenever a mention is started, because bots create
 * files; until then, the previous list is used.
 */
export function useThreadFiles(execution: ComputerExecution | undefined, isMentioning: boolean): readonly ThreadFile[] {
  const status = useLocalComputerStatus();
  const [listed, setListed] = useState({ key: "", files: NO_FILES });
  const isHere = execution !== undefined && describeExecutionTarget(execution, status).here;
  const folders = isHere ? [execution.workingDirectory, ...(execution.additionalFolders ?? [])].filter(Boolean) : [];
  const key = folders.length > 0 ? JSON.stringify(folders) : "";
  useEffect(() => {
    const thisPc = desktopBridge()?.localComputer;
    if (!isMentioning || !key || !thisPc) return undefined;
    let isAwaited = true;
    const show = (files: readonly ThreadFile[]) => {
      if (isAwaited) setListed({ key, files });
    };
    thisPc.listFiles(JSON.parse(key)).then(show, () => show(NO_FILES));
    return () => {
      isAwaited = false;
    };
  }, [key, isMentioning]);
  return key && listed.key === key ? listed.files : NO_FILES;
}
