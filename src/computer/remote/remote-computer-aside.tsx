import { Monitor, X } from "lucide-react";
import { useWindowChrome } from "@/lib/capabilities/use-capabilities";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import { useDispatch } from "@/store";
import { Button, ErrorLine, IconButton, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useViewerOpen } from "../control/use-viewer-open";
import { openRemoteDesktop } from "./open-remote-desktop";
import { ScheduledTasks } from "./scheduled-tasks";
import { useDesktopPreview } from "./use-desktop-preview";

/** The panel with a bot's computer, for a window that shows another host's workspace. Key it by the bot. */
export function RemoteComputerAside({ bot }: { readonly bot: Bot }) {
  const { name, cloudBackend } = bot;
  const dispatch = useDispatch();
  const chrome = useWindowChrome();
  const opening = useAction({ title: `${name}'s live desktop` });
  const isViewerOpen = useViewerOpen(bot.id);
  const { picture, isLoading, isUnavailable } = useDesktopPreview(bot, !isViewerOpen && !opening.isRunning);
  const openDesktop = () => void opening.run(() => openRemoteDesktop(bot));
  return (
    <aside
      aria-label={`${name}'s computer`}
      className="flex w-100 max-w-full flex-none flex-col border-l bg-panel max-md:fixed max-md:inset-0 max-md:z-30 max-md:w-auto"
    >
      <header
        className={classNames("flex min-h-13.5 flex-none items-center gap-2 border-b px-4 py-2", chrome.padClass)}
        style={chrome.dragStyle}
      >
        <div className="min-w-0 flex-1">
          <h2 className="truncate font-semibold">{name}'s computer</h2>
          <p className="text-ink-secondary text-sm">{cloudBackend === "vps" ? "Self-hosted VPS" : "Cloud desktop"}</p>
        </div>
        <IconButton
          icon={<X />}
          label="Close computer panel"
          style={chrome.noDragStyle}
          onClick={() => dispatch({ type: "toggleComputer", open: false })}
        />
      </header>
      <div className="flex min-h-0 flex-1 flex-col items-stretch gap-3 overflow-y-auto p-4">
        <button
          type="button"
          aria-label={picture ? `Open ${name}'s live desktop` : "VPS preview unavailable"}
          disabled={opening.isRunning || !picture}
          className="group relative grid aspect-video flex-none place-items-center overflow-hidden rounded-lg bg-black text-white"
          onClick={openDesktop}
        >
          {picture ? (
            <>
              <img src={picture} alt={`${name}'s VPS desktop preview`} className="size-full object-contain" />
              <span className="absolute inset-x-0 bottom-0 bg-black/70 py-1.5 opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100">
                Open live desktop
              </span>
            </>
          ) : isLoading ? (
            <Spinner className="size-5 text-current" />
          ) : (
            <span className="flex items-center gap-2">
              <Monitor /> {isUnavailable ? "Preview unavailable" : "Waiting for preview"}
            </span>
          )}
        </button>
        <div>
          <h3 className="font-medium">Open the live desktop</h3>
          <p className="mt-0.5 text-ink-secondary">
            The host creates a temporary, encrypted viewer relay. VPS SSH and VNC credentials stay on the host computer.
          </p>
        </div>
        <Button size="large" variant="accent" busy={opening.isRunning} onClick={openDesktop}>
          {opening.isRunning ? "Opening…" : "Take control"}
        </Button>
        <ErrorLine text={opening.error} />
        <p className="text-ink-secondary text-sm">
          The host must enable cloud desktop access for this paired device in Settings → Remote access.
        </p>
        <ScheduledTasks bot={bot} />
      </div>
    </aside>
  );
}
