import { useRef } from "react";
import { UPLOADS_DIR } from "@/lib/attachments/uploads-folder";
import { useElementSize } from "../../previews/use-element-size";
import { DesktopIcons } from "../chrome/desktop-icons";
import { Dock } from "../chrome/dock";
import { MenuBar } from "../chrome/menu-bar";
import { StepBar } from "../chrome/step-bar";
import { MascotLayer } from "../mascot/mascot-layer";
import { useSpeech } from "../mascot/use-speech";
import { DropFeedback, useDropZone } from "../parts/drop-zone";
import { DesktopWindows } from "./desktop-windows";
import { virtualScreen } from "./geometry";
import { type PortalThread, useDesktop } from "./use-desktop";
import { useStepKeys } from "./use-step-keys";
import { useUploads } from "./use-uploads";

export interface DesktopViewProps {
  readonly thread: PortalThread;
  /** Whether the panel covers the conversation. A click on the mascot then opens a composer. */
  readonly fullscreen: boolean;
  /** The user's name, which the mascot mentions. */
  readonly owner?: string;
}

export function DesktopView({ thread, fullscreen, owner }: DesktopViewProps) {
  const { botId, threadId, bot, steps } = thread;
  const portal = useRef<HTMLDivElement>(null);
  const area = useRef<HTMLDivElement>(null);
  const screen = virtualScreen(useElementSize(area));
  const desktop = useDesktop(thread, screen);
  const speech = useSpeech();
  const dropZone = useDropZone({ botId, threadId }, UPLOADS_DIR);
  const uploads = useUploads(thread, dropZone.finished);
  useStepKeys(portal, desktop);

  return (
    <div ref={portal} data-testid="live-portal" className="flex min-h-0 flex-1 flex-col">
      <div ref={area} className="relative min-h-90 flex-1 overflow-clip contain-strict" {...dropZone.handlers}>
        <div
          data-portal-screen
          data-skin="graphite"
          className="portal-screen absolute top-0 left-0 origin-top-left overflow-clip text-ink"
          style={{ width: screen.width, height: screen.height, scale: screen.scale }}
        >
          <DesktopIcons desktop={desktop} uploads={uploads} />
          {steps.length === 0 && desktop.scene.visibleApps.length === 0 && (
            <div className="pointer-events-none absolute inset-x-0 top-[34%] space-y-2 text-center text-white">
              <p className="font-semibold text-3xl">{bot.name}'s computer</p>
              <p className="text-xl">Open an app from the Dock, or watch them open as {bot.name} works.</p>
            </div>
          )}
          <DesktopWindows key={threadId} desktop={desktop} />
          <MenuBar desktop={desktop} onSay={speech.say} />
          <Dock desktop={desktop} />
          <MascotLayer desktop={desktop} speech={speech} fullscreen={fullscreen} owner={owner} />
        </div>
        <DropFeedback zone={dropZone} folderName="Uploads" />
      </div>
      <StepBar desktop={desktop} />
    </div>
  );
}
