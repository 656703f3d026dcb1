import type { PointerEvent } from "react";
import { BotAvatar } from "@/mascot";
import { botActivity } from "@/mascot/bot-activity";
import { classNames } from "@/ui/class-names";
import type { Step } from "../activity/timeline";
import type { PortalThread } from "../desktop/use-desktop";
import { PointerArrow } from "../parts/artwork";

interface MascotCursorProps {
  readonly thread: PortalThread;
  readonly upTo: readonly Step[];
  readonly thinking: boolean;
  readonly live: boolean;
  readonly dragging: boolean;
  readonly travelling: boolean;
  /** Increasing the number plays a celebration. */
  readonly poke: number;
  readonly bubble: string | undefined;
  /** Whether the mascot is on the right of the screen, so that its bubble must be on the left. */
  readonly isOnRight: boolean;
  readonly onGrab: (press: PointerEvent<HTMLElement>) => void;
  /** Called for a click by keyboard. Pointer clicks are reported through `onGrab`. */
  readonly onPress: () => void;
}

/** The bot's cursor, with its mascot attached to the tip. */
export function MascotCursor(props: MascotCursorProps) {
  const { thread, upTo, thinking, live, dragging, travelling, poke, bubble, isOnRight, onGrab, onPress } = props;
  const { bot } = thread;
  const workingExpression = thinking ? "thinking" : live ? "working" : thread.restingExpression;
  return (
    <>
      <PointerArrow />
      <button
        type="button"
        data-mascot
        aria-label={`${bot.name}: poke or drag`}
        title={`Poke ${bot.name}, or pick it up`}
        className={classNames(
          "pointer-events-auto absolute top-3.5 left-4 flex w-24 cursor-grab touch-none flex-col items-center rounded-xl",
          dragging ? "scale-110" : travelling ? "portal-hop" : thinking && "portal-bob",
        )}
        onPointerDown={onGrab}
        onClick={({ detail }) => detail === 0 && onPress()}
      >
        <BotAvatar
          bot={bot}
          size={96}
          label=""
          trackPointer={false}
          state={dragging ? "excited" : workingExpression}
          activity={live ? botActivity({ name: bot.name, busy: true, messages: upTo }) : null}
          motion={poke > 0 ? "celebrate" : "none"}
          motionKey={poke}
        />
        <span className="max-w-40 truncate rounded-full bg-(--portal-mascot) px-2.5 font-semibold text-black">
          {bot.name}
        </span>
      </button>
      <div role="status" className={classNames("absolute -top-3 w-85", isOnRight ? "right-2 text-right" : "left-26")}>
        {bubble && (
          <p
            key={bubble}
            className="portal-rise inline-block rounded-xl bg-white px-3.5 py-2 text-left font-medium text-black text-lg shadow-(--portal-shadow)"
          >
            {bubble}
          </p>
        )}
      </div>
    </>
  );
}
