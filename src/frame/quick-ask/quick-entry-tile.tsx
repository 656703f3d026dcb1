import { Users } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { PRESENCE_DOT_CLASSES, presenceLabel } from "@/lib/threads/presence";
import { BotAvatar } from "@/mascot";
import { Plate } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { QuickEntry } from "./quick-entries";

/** One grid tile: avatar, presence dot, name and latest message. */
export function QuickEntryTile({ entry: { name, preview, presence, bot } }: { readonly entry: QuickEntry }) {
  return (
    <>
      <span className="flex min-w-0 items-center gap-2">
        <span className="relative flex flex-none">
          {bot ? (
            <BotAvatar bot={bot} size={28} state="happy" animated={false} label="" />
          ) : (
            <Plate size="medium">
              <Users />
            </Plate>
          )}
          <span
            className={classNames(
              "absolute -right-0.5 -bottom-0.5 size-2.5 rounded-full border-2 border-card",
              PRESENCE_DOT_CLASSES[presence],
            )}
          >
            <span className="sr-only">{presenceLabel(presence)}</span>
          </span>
        </span>
        <span className="truncate font-medium">{name}</span>
      </span>
      <span className="wrap-break-word line-clamp-2 min-h-8 text-ink-secondary text-sm">
        {preview || translate("quick.empty")}
      </span>
    </>
  );
}
