import { Check } from "lucide-react";
import { BotAvatar } from "@/mascot";
import type { AvatarBot } from "@/mascot/bot-avatar";
import { classNames } from "./class-names";

export interface BotChecklistProps {
  readonly bots: readonly (AvatarBot & { readonly id: string })[];
  readonly pickedIds: ReadonlySet<string>;
  readonly onChange: (pickedIds: ReadonlySet<string>) => void;
  readonly emptyHint: string;
  readonly disabled?: boolean;
}

export function BotChecklist({ bots, pickedIds, onChange, emptyHint, disabled }: BotChecklistProps) {
  if (bots.length === 0) return <p className="text-ink-secondary">{emptyHint}</p>;
  return (
    <ul className="-mx-2 max-h-64 overflow-y-auto">
      {bots.map((bot) => {
        const isPicked = pickedIds.has(bot.id);
        const others = [...pickedIds].filter((id) => id !== bot.id);
        return (
          <li key={bot.id}>
            {/*
             * biome-ignore lint/a11y/useSemanticElements: the whole row is the control, with a custom round check mark
             */}
            <button
              type="button"
              role="checkbox"
              aria-checked={isPicked}
              aria-label={bot.name}
              disabled={disabled}
              className="-outline-offset-2 flex h-10 w-full items-center gap-2.5 rounded-md px-2 text-start transition-colors hover:bg-raised disabled:opacity-45 phone:h-12"
              onClick={() => onChange(new Set(isPicked ? others : [...others, bot.id]))}
            >
              <BotAvatar bot={bot} size={28} label="" state="happy" animated={false} />
              <span className="min-w-0 flex-1 truncate">{bot.name}</span>
              <span
                className={classNames(
                  "grid size-4.5 flex-none place-items-center rounded-full",
                  isPicked ? "bg-accent text-accent-ink" : "inset-ring inset-ring-control",
                )}
              >
                {isPicked && <Check className="size-3" />}
              </span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
