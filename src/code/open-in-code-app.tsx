import type { IdeTarget } from "@shared/bridge";
import { ignored } from "@shared/errors/ignored";
import { Code } from "lucide-react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import type { ComputerExecution } from "@/lib/records/computer";
import { useDispatch } from "@/store";
import { MenuItem } from "@/ui";

interface Entry {
  readonly botId: string;
  readonly threadId?: string;
  readonly execution?: ComputerExecution;
}

function codeAppAvailable(): boolean {
  return typeof desktopBridge()?.ide?.open === "function";
}

/** The menu item that opens a bot, or one of its threads, in the code application. */
export function OpenInCodeAppItem({ onChosen, ...entry }: Entry & { readonly onChosen: () => void }) {
  const dispatch = useDispatch();
  if (!codeAppAvailable()) return null;
  return (
    <MenuItem
      compact
      icon={<Code />}
      title={translate("ide.open")}
      hint={translate(entry.threadId ? "ide.openThreadHint" : "ide.openBotHint")}
      onClick={() => {
        onChosen();
        openInCodeApp(entry, (message) => dispatch({ type: "error", message }));
      }}
    />
  );
}

async function openInCodeApp(entry: Entry, reportError: (message: string) => void): Promise<void> {
  const copy = {
    message: translate("ide.notInstalled"),
    detail: translate("ide.notInstalledDetail"),
    ok: translate("ide.notInstalledOk"),
  };
  try {
    const result = await desktopBridge()?.ide?.open({ ...(await codeAppTarget(entry)), copy });
    if (result && !result.ok && result.reason !== "not-installed") reportError(translate("ide.openFailed"));
  } catch {
    reportError(translate("ide.openFailed"));
  }
}

async function codeAppTarget({ botId: projectId, threadId, execution }: Entry): Promise<IdeTarget> {
  if (!threadId) return { projectId };
  const folder = await localWorkingFolder(execution);
  return folder ? { projectId, folder } : { projectId, sessionId: threadId };
}

/** The thread's working folder, if it is on this computer, exists and is still approved. */
async function localWorkingFolder(execution: ComputerExecution | undefined): Promise<string | undefined> {
  const computer = desktopBridge()?.localComputer;
  if (!computer || !execution?.workingDirectory) return undefined;
  const { deviceId, workingDirectory } = execution;
  const [status, check] = await Promise.all([
    deviceId ? computer.status().catch(ignored("the thread itself opens")) : undefined,
    computer.checkFolder(workingDirectory).catch(ignored("the thread itself opens")),
  ]);
  const isHere = !deviceId || deviceId === status?.deviceId;
  return isHere && check?.approved && check.exists ? workingDirectory : undefined;
}
