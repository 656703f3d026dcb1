import { ignored } from "@shared/errors/ignored";
import { useEffect, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { useObservable } from "@/lib/observable/observable";
import { useDocumentVisible } from "@/lib/page-visibility/page-visibility";
import type { Bot } from "@/lib/records/bot";
import { clockDuration } from "@/lib/time/duration";
import { useStore } from "@/store";
import { BottomSheet, ElapsedTimer } from "@/ui";
import { classNames } from "@/ui/class-names";
import { LayerSkinContext } from "@/ui/layer";
import { ModalLayer } from "@/ui/modal-layer";
import type { CallLevels } from "../call-engine";
import { createLiveCall, type LiveCallView } from "../live-call";
import { CallSetup } from "./call-setup";
import { DesktopCall } from "./desktop-call";
import { PhoneCall } from "./phone-call";

export interface LiveCallScreenProps {
  readonly bot: Bot;
  /** Increases when the call is requested again, which brings a minimized call back. */
  readonly repeatedRequests: number;
  readonly onClose: () => void;
}

/** The full-window screen of a call with a bot. On the phone it can be minimized to a bar. Unmounting hangs up. */
export function LiveCallScreen({ bot, repeatedRequests, onClose }: LiveCallScreenProps) {
  const store = useStore();
  const isPhone = useIsPhoneLayout();
  const frame = useRef<HTMLDivElement>(null);
  const [call] = useState(() => {
    // Set the levels directly on the element, because they change twenty times a second.
    const onLevels = ({ input, output }: CallLevels) => {
      frame.current?.style.setProperty("--microphone-level", input.toFixed(2));
      frame.current?.style.setProperty("--voice-level", output.toFixed(2));
    };
    return createLiveCall({ store, botId: bot.id, threadId: bot.threadId, onLevels, onClose });
  });
  const view = useObservable(call.view);
  const { phase } = view;
  useEffect(() => {
    call.startIfChannelReady();
    return call.end;
  }, [call]);
  // The browser releases the wake lock when the page is hidden, so it is requested again when the page is visible.
  useWakeLock(useDocumentVisible() && (phase === "starting" || phase === "live"));

  /**
   * The value of `repeatedRequests` when the user minimized the call. The next request increases the prop, which shows
   * the call again.
   */
  const [minimizedAt, setMinimizedAt] = useState<number>();
  if (isPhone && (phase === "connect" || phase === "retry")) {
    return (
      <BottomSheet open onClose={call.end}>
        <div className="px-3 pt-2 pb-4">
          <CallSetup bot={bot} call={call} view={view} isPhone />
        </div>
      </BottomSheet>
    );
  }
  if (isPhone && minimizedAt === repeatedRequests && phase !== "failed") {
    return <CallBar name={bot.name} view={view} onOpen={() => setMinimizedAt(undefined)} />;
  }
  return (
    <LayerSkinContext value="midnight">
      <ModalLayer
        role="dialog"
        aria-modal="true"
        aria-label={translate("faceToFace.withName", { name: bot.name })}
        onClose={call.end}
        className="size-full bg-app text-ink transition-[opacity,translate] duration-sheet starting:translate-y-6 starting:opacity-0"
      >
        <div ref={frame} className="flex size-full flex-col items-center">
          {isPhone ? (
            <PhoneCall
              bot={bot}
              call={call}
              view={view}
              // A failed call cannot continue, so minimizing it ends it.
              onMinimize={phase === "failed" ? call.end : () => setMinimizedAt(repeatedRequests)}
            />
          ) : (
            <DesktopCall bot={bot} call={call} view={view} />
          )}
        </div>
      </ModalLayer>
    </LayerSkinContext>
  );
}

interface CallBarProps {
  readonly name: string;
  readonly view: LiveCallView;
  readonly onOpen: () => void;
}

/** The bar above the app while a call is minimized. Shows the call's duration or, if it has dropped, the error. */
function CallBar({ name, view: { startedAt, error, call }, onOpen }: CallBarProps) {
  const [before = "", after = ""] = translate("faceToFace.bar", { name, time: "\n" }).split("\n");
  const problem = error ?? call.error;
  return (
    <div className="phone-shell flex-none px-3 pt-[max(env(safe-area-inset-top),0.5rem)]">
      <button
        type="button"
        data-testid="live-bar"
        className="flex min-h-control w-full items-center gap-2 rounded-full bg-raised px-4"
        onClick={onOpen}
      >
        <span className={classNames("size-2 flex-none rounded-full", problem ? "bg-danger" : "bg-success")} />
        {problem ? (
          <span role="alert" className="truncate">
            {problem}
          </span>
        ) : (
          <span className="truncate">
            {before}
            <ElapsedTimer since={startedAt} format={clockDuration} />
            {after}
          </span>
        )}
      </button>
    </div>
  );
}

/** Keeps the device's screen on. */
function useWakeLock(isNeeded: boolean): void {
  useEffect(() => {
    if (!isNeeded || !navigator.wakeLock) return undefined;
    const lock = navigator.wakeLock.request("screen");
    lock.catch(ignored("the call continues when the screen turns off"));
    return () => void lock.then((held) => held.release()).catch(ignored("there is no lock to release"));
  }, [isNeeded]);
}
