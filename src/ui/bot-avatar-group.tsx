import { BotAvatar } from "@/mascot";
import type { AvatarBot } from "@/mascot/bot-avatar";
import { UnknownBotIcon } from "./person-or-bot-avatar";

/** Pixel sizes for each context: the container, a single avatar, and each of two stacked avatars. */
const SLOTS = {
  comfortable: { box: 32, single: 32, stacked: 20 },
  compact: { box: 28, single: 26, stacked: 18 },
  icons: { box: 48, single: 44, stacked: 30 },
  phone: { box: 50, single: 50, stacked: 34 },
} as const;

export interface BotAvatarGroupProps {
  readonly bots: readonly AvatarBot[];
  readonly slot: keyof typeof SLOTS;
}

/** The avatar of a room or group chat: its first two bots and a count of the rest. */
export function BotAvatarGroup({ bots, slot }: BotAvatarGroupProps) {
  const { box, single, stacked } = SLOTS[slot];
  const [first, second, ...others] = bots;
  return (
    <span className="relative flex flex-none items-center justify-center" style={{ width: box, height: box }}>
      {!first && (
        <span aria-hidden="true" className="text-ink-tertiary">
          <UnknownBotIcon size={Math.round(single * 0.6)} />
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
        // The count is CSS-generated content, because a screen reader would read it before the name.
        <span
          data-others={`+${others.length}`}
          className="absolute -top-1 -right-1 grid h-4 min-w-4 place-items-center rounded-full bg-raised-hover px-1 font-mono font-semibold text-2xs text-ink leading-none before:content-[attr(data-others)_/_'']"
        />
      )}
    </span>
  );
}
