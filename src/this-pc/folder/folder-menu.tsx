import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { Coffee, Folder, MousePointerClick } from "lucide-react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { folderName } from "@/lib/computer/execution";
import { useDispatch } from "@/store";
import { Button, MenuSection, Popover, type usePopover } from "@/ui";
import type { ThreadPlace } from "../use-thread-place";
import { AskBeforeActionsToggle } from "./ask-before-actions-toggle";
import { BrowserSignIns } from "./browser-sign-ins";
import { DefaultAppsMenu } from "./default-apps-menu";
import { ThreadAccessNote } from "./thread-access-note";
import { ToggleMenu, ToggleMenuItem } from "./toggle-menu-item";
import { YourChrome } from "./your-chrome";

export interface FolderMenuProps {
  readonly botId: string;
  readonly place: ThreadPlace;
  readonly status: LocalComputerStatus;
  readonly popover: ReturnType<typeof usePopover>["popover"];
}

/** The thread's folder on this computer, and what bots may do and use here. */
export function FolderMenu({ botId, place, status, popover }: FolderMenuProps) {
  const dispatch = useDispatch();
  const path = place.execution?.workingDirectory ?? "";
  const thisPc = desktopBridge()?.localComputer;
  const { zoravarSupported, zoravarControl, keepAwake, chrome, signIns, defaults } = status;
  const reportFailure = (result: Promise<unknown> | undefined) => {
    result?.catch((error: unknown) => dispatch({ type: "error", message: bridgeErrorText(error) }));
  };
  return (
    <Popover label="Working folder" side="top" width={360} className="p-1!" {...popover}>
      <header className="flex items-center gap-2.25 px-2 py-2">
        <Folder className="flex-none text-ink-secondary" />
        <div className="min-w-0 flex-1">
          <div className="truncate font-semibold">{folderName(path)}</div>
          <div className="fact wrap-break-word text-ink-secondary">{withBreaksAtSlashes(path)}</div>
        </div>
        <Button
          onClick={() => {
            popover.onClose();
            void place.chooseFolder();
          }}
        >
          Change…
        </Button>
      </header>
      <div className="border-t pt-1">
        <MenuSection title="Control">
          <ToggleMenu label="Control">
            <AskBeforeActionsToggle botId={botId} />
            {zoravarSupported && (
              <ToggleMenuItem
                icon={<MousePointerClick />}
                title="Apps, mouse and keyboard"
                detail={
                  zoravarControl ? "On: the screen glows purple while in use" : "Off: files, commands and websites only"
                }
                on={zoravarControl}
                onPress={() => reportFailure(thisPc?.setZoravarControl(!zoravarControl))}
              />
            )}
          </ToggleMenu>{" "}
        </MenuSection>
        <MenuSection title="This PC">
          {keepAwake && thisPc?.setKeepAwake && (
            <ToggleMenu label="This PC">
              <ToggleMenuItem
                icon={<Coffee />}
                title="Keep this PC awake"
                detail={keepAwakeDetail(status)}
                on={keepAwake.enabled}
                onPress={() => reportFailure(thisPc.setKeepAwake(!keepAwake.enabled))}
              />
            </ToggleMenu>
          )}
          {chrome && <YourChrome isConnected={chrome.connected} onChange={reportFailure} />}
          {signIns && thisPc?.signInOpen && <BrowserSignIns signIns={signIns} onChange={reportFailure} />}
          {defaults && <DefaultAppsMenu defaults={defaults} onChange={reportFailure} />}
        </MenuSection>
      </div>
      <ThreadAccessNote status={status} />
    </Popover>
  );
}

/** Lets a long path wrap between its segments. */
function withBreaksAtSlashes(path: string): string {
  return path.replace(/[\\/]/g, "$&\u200b");
}

function keepAwakeDetail({ keepAwake, connection, platform }: LocalComputerStatus): string {
  const { enabled, active, onBattery } = keepAwake;
  if (!enabled) return "Off: it sleeps as usual";
  if (onBattery) return "Paused on battery: plug in to keep it awake";
  if (active) return "Won't sleep while connected (the screen can turn off)";
  if (connection !== "connected") return "Starts when this PC is connected";
  return platform === "linux" ? "Not possible: systemd-inhibit is missing or failed" : "Not possible on this system";
}
