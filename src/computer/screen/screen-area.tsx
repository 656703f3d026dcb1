import { Monitor, MonitorOff } from "lucide-react";
import type { ReactNode } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { localControlUnavailableReason } from "@/lib/computer/local-control-reason";
import { translate } from "@/lib/language/translate";
import { reportIfSettingsPageFails } from "@/lib/links/open-settings-page";
import { Button, Spinner } from "@/ui";
import type { ComputerCheck } from "../check/use-computer-check";
import type { ThreadComputer } from "../check/use-thread-computer";
import { useLocalScreen, useVmScreen } from "./use-screen-images";

/** After this many empty pictures in a row, the app assumes that the system denies it access to the screen. */
const MISSES_WITHOUT_PERMISSION = 3;

interface ScreenAreaProps {
  readonly thread: ThreadComputer;
  readonly check: ComputerCheck;
  /** Whether the screen is visible, so that pictures are fetched. */
  readonly isWatched: boolean;
  readonly isOpening: boolean;
  readonly disabled: boolean;
  /** Missing if there is no live desktop to open. */
  readonly onOpen?: () => void;
  readonly onError: (message: string) => void;
  /** The buttons for creating or starting a missing Local VM. */
  readonly vmSetup: ReactNode;
}

/** The picture of the bot's screen, or the reason why there is none. Key it by phase: pictures belong to one check. */
export function ScreenArea(props: ScreenAreaProps) {
  const { thread, check, isWatched, onError } = props;
  const { bot, isLinux } = thread;
  const { phase } = check;
  const vmScreen = useVmScreen(bot, isWatched && phase === "vm", onError);
  const local = useLocalScreen(bot, isWatched && phase === "local" && !isLinux);
  const image = phase === "vm" ? vmScreen : phase === "local" ? local.image : undefined;
  return (
    <div className="grid aspect-16/10 w-full place-items-center overflow-hidden rounded-lg border bg-inset">
      {image ? <Picture image={image} {...props} /> : <Message misses={local.misses} {...props} />}
    </div>
  );
}

function Picture({ image, thread, check, isOpening, disabled, onOpen }: ScreenAreaProps & { readonly image: string }) {
  const { name } = thread.bot;
  if (!onOpen) {
    return (
      <img
        src={image}
        alt={translate("computer.screenOf", { name })}
        title={check.phase === "vm" ? translate("computer.watchOnly") : undefined}
        className="size-full object-contain"
      />
    );
  }
  return (
    <button
      type="button"
      aria-label={translate("computer.openLiveZoravarAria", { name })}
      title={translate("computer.openLiveZoravar")}
      disabled={disabled}
      className="relative size-full -outline-offset-2"
      onClick={onOpen}
    >
      <img src={image} alt="" className="size-full object-contain" />
      <span className="absolute right-2 bottom-2 rounded-sm bg-card px-2 py-0.5 font-medium text-sm shadow-md">
        {isOpening ? <Spinner /> : translate("computer.open")}
      </span>
    </button>
  );
}

function Message({ thread, check: { phase }, misses, vmSetup }: ScreenAreaProps & { readonly misses: number }) {
  const { capabilities } = useCapabilities();
  const isWaiting = phase === "checking" || phase === "vm" || (phase === "local" && !thread.isLinux);
  const openSettings = desktopBridge()?.permOpenSettings;
  const needsPermission = phase === "local" && !thread.isLinux && misses >= MISSES_WITHOUT_PERMISSION;
  return (
    <div className="flex max-w-80 flex-col items-center gap-2 p-4 text-center text-ink-secondary">
      {isWaiting ? (
        <Spinner className="size-5" />
      ) : phase === "off" ? (
        <MonitorOff className="size-5" />
      ) : (
        <Monitor className="size-5" />
      )}
      <p role="status">{needsPermission ? translate("computer.needsScreenPerm") : statusText()}</p>
      {needsPermission && openSettings && (
        <Button onClick={() => reportIfSettingsPageFails(openSettings("screen"))}>
          {translate("computer.openSettings")}
        </Button>
      )}
      {phase === "vm-unavailable" && vmSetup}
    </div>
  );

  function statusText(): string {
    switch (phase) {
      case "off":
        return translate("computer.phase.off");
      case "vm":
        return translate("computer.capturingVm");
      case "vm-unavailable":
        return translate("computer.phase.vmUnavailable");
      case "local":
        return translate(thread.isLinux ? "computer.linuxReady" : "computer.capturingLocal");
      case "local-unavailable":
        return (
          localControlUnavailableReason({ capabilities, providerSupportsLocal: thread.gates.local }) ??
          translate("computer.phase.localUnavailable")
        );
      case "error":
        return translate("computer.phase.error");
      default:
        return translate("computer.phase.checking");
    }
  }
}
