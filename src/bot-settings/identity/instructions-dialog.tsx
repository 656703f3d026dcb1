import { ScrollText, X } from "lucide-react";
import { useId } from "react";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { Button, IconButton } from "@/ui";
import { ModalLayer } from "@/ui/modal-layer";
import { Hint, ScrollBox } from "../section-parts";

/** Shows a bot's blurb in full. */
export function BotInstructionsDialog({ bot, onClose }: { readonly bot: Bot; readonly onClose: () => void }) {
  const headingId = useId();
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-labelledby={headingId}
      onClose={onClose}
      backdropClassName="items-center justify-center p-4"
      className="flex max-h-[min(86dvh,45rem)] w-full max-w-140 flex-col rounded-xl bg-card shadow-lg"
    >
      <header className="flex items-start gap-3 border-b py-4 pr-4 pl-6">
        <BotAvatar bot={bot} size={38} label="" animated={false} state={bot.mascotExpression ?? "idle"} />
        <div className="wrap-break-word min-w-0 flex-1">
          <Hint className="flex items-center gap-1">
            <ScrollText className="size-3" />
            Bot instructions
          </Hint>
          <h2 id={headingId} className="font-semibold text-xl">
            {bot.name}
          </h2>
          {bot.title && <Hint>{bot.title}</Hint>}
        </div>
        <IconButton icon={<X />} label="Close bot instructions" onClick={onClose} />
      </header>
      {bot.description.trim() ? (
        <ScrollBox label="Blurb" className="wrap-break-word min-h-0 whitespace-pre-wrap px-6 py-4 -outline-offset-2">
          {bot.description}
        </ScrollBox>
      ) : (
        <div className="px-6 py-8 text-center">
          <p className="font-medium">No instructions yet</p>
          <Hint>Add them from this bot’s profile.</Hint>
        </div>
      )}
      <footer className="flex items-center justify-between gap-4 border-t px-6 py-4">
        <Hint>Shown in rosters, on the phone, and to other bots.</Hint>
        <Button size="large" onClick={onClose}>
          Done
        </Button>
      </footer>
    </ModalLayer>
  );
}
