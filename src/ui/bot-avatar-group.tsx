import { BotAvatar } from "@/mascot";
import type { PicturedBot } from "@/mascot/bot-avatar";
import { PlainMark } from "./person-or-bot-avatar";

/** Where the group stands: the box, the one avatar in it, and each of two, in pixels. */
const SLOTS = {
  comfortable: { box: 32, single: 32, stacked: 20 },
  compact: { box: 28, single: 26, stacked: 18 },
  icons: { box: 48, single: 44, stacked: 30 },
  phone: { box: 50, single: 50, stacked: 34 },
} as const;

export interface BotAvatarGroupProps {
  readonly bots: readonly PicturedBot[];
  readonly slot: keyof typeof SLOTS;
}

/** The bots of a room or a group chat in the place of one: the first two, and how many more there are. */
export function BotAvatarGroup({ bots, slot }: BotAvatarGroupProps) {
  const { box, single, stacked } = SLOTS[slot];
  const [first, second, ...others] = bots;
  return (
    <span className="relative flex flex-none items-center justify-center" style={{ width: box, height: box }}>
      {!first && (
        <span aria-hidden="true" className="text-ink-tertiary">
          <PlainMark size={Math.round(single * 0.6)} />
        </span>
      )}
      {first && !second && <BotAvatar bot={first} size={single} state="happy" animated={false} />}
      {first && second && (
        <>
          <span className="flex-none self-start">
            <BotAvatar bot={first} size={stacked} state="happy" animated={false} />
          </span>
          <span className="-ml-2.5 flex-none self-end">
            <BotAvatar bot={second} size={stacked} state="happy" animated={false} />
          </span>
        </>
      )}
      {others.length > 0 && (
        <span className="absolute -top-1 -right-1 grid h-4 min-w-4 place-items-center rounded-full bg-raised-hover px-1 font-mono font-semibold text-2xs text-ink leading-none">
          +{others.length}
        </span>
      )}
    </span>
  );
}
