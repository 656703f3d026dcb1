import { GitBranch, Hash, Wrench } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { SearchHit } from "@/lib/records/search-hit";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { shortTimeLabel } from "@/lib/time/recency";
import { BotAvatar } from "@/mascot";
import { useAppStore } from "@/store";
import { Plate } from "@/ui";
import { classNames } from "@/ui/class-names";
import { HitSnippet } from "./hit-snippet";
import { useMessageSearch } from "./use-message-search";
import { useOpenHit } from "./use-open-hit";

const MIN_QUERY_LENGTH = 2;
const SEARCH = { debounceMs: 250, limit: 40 };

export interface MessageSearchResultsProps {
  /** The search text as typed, not normalized. */
  readonly query: string;
  /** Called after a result was opened. */
  readonly onLanded: () => void;
}

export function MessageSearchResults({ query, onLanded }: MessageSearchResultsProps) {
  const words = query.trim();
  const isLongEnough = words.length >= MIN_QUERY_LENGTH;
  const found = useMessageSearch(isLongEnough ? words : "", SEARCH);
  const openHit = useOpenHit();
  const hasRooms = useCloudRoomsEnabled();
  if (!isLongEnough) return null;
  const openFoundMessage = async (hit: SearchHit) => {
    if (await openHit(hit)) onLanded();
  };
  const result = found && "hits" in found ? found : undefined;
  const hits = result?.hits;
  return (
    <section aria-label={translate("search.messages")} className="flex flex-col gap-0.5">
      <h2 className="flex h-control items-center px-2.5 font-medium text-ink-secondary text-xs">
        {translate("search.messages")}
        {hits && ` · ${hits.length}${hits.length === SEARCH.limit ? "+" : ""}`}
      </h2>
      {found && "error" in found && (
        <p role="alert" className="px-2.5 py-1 text-ink-secondary">
          {translate("search.failed", { reason: found.error })}
        </p>
      )}
      {hits?.length === 0 && (
        <p className="wrap-anywhere px-2.5 py-1 text-ink-secondary">
          {translate(result?.isPartial ? "search.noneLoaded" : "search.none", { query: words })}
        </p>
      )}
      {hits?.length === 0 && hasRooms && (
        <p className="px-2.5 py-1 text-ink-secondary text-sm">{translate("rooms.notInMessageSearch")}</p>
      )}
      {hits?.map((hit) => (
        <HitRow key={`${hit.kind} ${hit.threadId} ${hit.messageId}`} hit={hit} onClick={() => openFoundMessage(hit)} />
      ))}
      {hits && hits.length > 0 && result?.isPartial && (
        <p className="px-2.5 py-1 text-ink-secondary text-sm">{translate("search.partial")}</p>
      )}
    </section>
  );
}

function HitRow({ hit, onClick }: { readonly hit: SearchHit; readonly onClick: () => void }) {
  const bot = useAppStore(({ bots }) => bots.find(({ id }) => id === hit.botId));
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex w-full gap-2.25 rounded-md px-2.5 py-1.5 text-start -outline-offset-2 transition-colors hover:bg-raised active:bg-raised-hover"
    >
      {bot ? (
        <BotAvatar bot={bot} size={20} label="" animated={false} />
      ) : (
        <Plate>
          <Hash className="size-3" />
        </Plate>
      )}
      <span className="min-w-0 flex-1">
        <span className="flex items-baseline gap-2">
          <span className="min-w-0 flex-1 truncate font-medium">
            {hit.name}
            {hit.task && hit.kind !== "thread" && <span className="font-normal text-ink-secondary"> · {hit.task}</span>}
          </span>
          <time className="flex-none text-ink-secondary text-xs">{shortTimeLabel(hit.at)}</time>
        </span>
        <span
          dir="auto"
          className={classNames(
            "line-clamp-2 wrap-break-word text-left text-sm",
            hit.role !== "user" && "text-ink-secondary",
          )}
        >
          {hit.kind === "activity" && <Wrench className="me-1 inline size-3 text-ink-tertiary" />}
          <HitSnippet {...hit} />
        </span>
        {!hit.onActivePath && (
          <span className="flex items-center gap-1 text-ink-secondary text-sm">
            <GitBranch className="size-3" />
            {translate("search.otherVersion")}
          </span>
        )}
      </span>
    </button>
  );
}
