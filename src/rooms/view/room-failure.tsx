import { ChevronLeft } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { Button, ConversationHeader, IconButton } from "@/ui";
import { UnsentText } from "@/ui/unsent-text";
import { roomErrorProblem } from "../client/request";
import { type NamedBot, RoomsOffNotice } from "../dialog/rooms-off";

export interface RoomFailureProps {
  readonly error: unknown;
  /** The room's name. Empty if unknown. */
  readonly name: string;
  /** The bot that the room belongs to. */
  readonly bot: NamedBot;
  /** The ids of the texts that the user may have begun in the room. */
  readonly draftIds: readonly string[];
  readonly onRetry: () => Promise<void>;
  readonly onBack?: () => void;
}

/** An error screen for a room that could not be loaded. */
export function RoomFailure({ error, name, bot, draftIds, onRetry, onBack }: RoomFailureProps) {
  const problem = roomErrorProblem(error);
  const retry = () => void onRetry();
  return (
    <main className="flex h-full min-w-0 flex-1 flex-col [--line:var(--color-hairline)]">
      <ConversationHeader>
        {onBack && <IconButton icon={<ChevronLeft />} label={translate("phone.back")} onClick={onBack} />}
        <h1 className="truncate font-semibold">{name}</h1>
      </ConversationHeader>
      <div className="m-auto grid max-w-115 justify-items-center gap-3 p-6 text-center text-ink-secondary">
        {problem === "disabled" ? (
          <RoomsOffNotice bots={[bot]} actionLabel={translate("rooms.turnOn")} onEnabled={retry} />
        ) : (
          <>
            {translate(FAILURES[problem ?? "error"] ?? "rooms.roomLoadError")}
            <Button onClick={retry}>{translate("rooms.retry")}</Button>
            {draftIds.map((draftId) => (
              <UnsentText key={draftId} draftId={draftId} />
            ))}
          </>
        )}
      </div>
    </main>
  );
}

const FAILURES: Readonly<Record<string, "rooms.unavailable" | "rooms.gone">> = {
  unavailable: "rooms.unavailable",
  "not-found": "rooms.gone",
  forbidden: "rooms.gone",
};
