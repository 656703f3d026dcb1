import { z } from "zod";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { Button, ErrorLine } from "@/ui";
import { fetchCloudRoomsApi, RoomsRequestError } from "../client/request";

export interface NamedBot {
  readonly id: string;
  readonly name: string;
}

const bots = z.array(z.object({ id: z.string(), name: z.string() })).min(1);
const featuresResponse = z.object({
  failed: z.array(z.object({ name: z.string(), error: z.string(), forbidden: z.boolean().optional() })),
});

/**
 * Returns the bots for which Rooms is off, if a request failed for that reason. Returns `fallback` if the response does
 * not name them.
 */
export function botsWithRoomsOff(failure: unknown, fallback: readonly NamedBot[]): readonly NamedBot[] | undefined {
  if (!(failure instanceof RoomsRequestError)) return undefined;
  if (failure.code !== "rooms_off" && failure.problemKind() !== "disabled") return undefined;
  return bots.safeParse(failure.body.bots).data ?? fallback;
}

export interface RoomsOffNoticeProps {
  readonly bots: readonly NamedBot[];
  readonly actionLabel: string;
  readonly onEnabled: () => void;
  /** Adds a Cancel button. */
  readonly onCancel?: () => void;
}

/** Offers to turn Rooms on for bots that lack it. */
export function RoomsOffNotice({ bots, actionLabel, onEnabled, onCancel }: RoomsOffNoticeProps) {
  const enabling = useAction({ title: translate("rooms.turnOn") });
  const enable = () => enabling.run(() => enableRooms(bots.map(({ id }) => id)), onEnabled);
  return (
    <div className="rounded-lg bg-warning-tint p-3.5 [--color-raised:var(--color-card)]">
      <p className="font-medium">{translate("rooms.offFor", { names: namesOf(bots) })}</p>
      <p className="mt-1 text-ink-secondary">{translate("rooms.offExplain")}</p>
      <ErrorLine text={enabling.error} />
      <div className="mt-3 flex gap-2">
        <Button size="large" busy={enabling.isRunning} onClick={enable}>
          {actionLabel}
        </Button>
        {onCancel && (
          <Button size="large" variant="plain" onClick={onCancel}>
            {translate("common.cancel")}
          </Button>
        )}
      </div>
    </div>
  );
}

/** Throws a user-facing error if a bot's settings could not be changed. */
async function enableRooms(botIds: readonly string[]): Promise<void> {
  const response = await fetchCloudRoomsApi("/features", { method: "POST", body: { botIds } });
  const { failed } = featuresResponse.parse(response);
  if (failed.length === 0) return;
  if (failed.some(({ forbidden }) => forbidden)) {
    throw new Error(translate("rooms.offForbidden", { names: namesOf(failed) }));
  }
  throw new Error(failed.map(({ name, error }) => `${name}: ${error}`).join(" · "));
}

function namesOf(bots: readonly { readonly name: string }[]): string {
  return bots.map(({ name }) => name).join(", ");
}
