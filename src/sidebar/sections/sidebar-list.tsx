import { useRef, useState } from "react";
import {
  COLLAPSED_SECTIONS,
  SECTION_ORDER,
  type SectionKey,
  saveSectionKeys,
  sectionFallbackLabel,
  useSectionKeys,
} from "@/lib/bots/section-keys";
import { translate } from "@/lib/language/translate";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { RoomsList } from "@/rooms";
import { useAppStore } from "@/store";
import { useDerived } from "@/store/use-derived";
import { MessageSearchResults } from "@/threads";
import { Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useResultsFromTop } from "@/ui/use-results-from-top";
import { BotRow } from "../bots/bot-row";
import type { Density } from "../density";
import { DropLine } from "../rows/drop-line";
import { useReordering } from "../rows/use-reordering";
import { anyIncludes, matchesBot, matchesGroup } from "../search";
import { moveBeside, moveInList, sameOrder } from "./list-order";
import { SectionBlock } from "./section-block";
import { groupSidebarBots } from "./sidebar-contents";
import { applyStoredOrder, mergeIntoStoredOrder } from "./stored-order";

const SECTION_DRAG_TYPE = "application/x-opennibbbot-sidebar-section";

export interface SidebarListProps {
  readonly density: Density;
  /** The search text as typed. `query` is its normalized form. */
  readonly typed: string;
  readonly query: string;
  /** Called after a message search result has been opened. */
  readonly onLanded: () => void;
}

/** The sections, in the user's order. Searching does not change the stored order or collapsed state. */
export function SidebarList({ density, typed, query, onLanded }: SidebarListProps) {
  const areGroupsOld = useCloudRoomsEnabled();
  const { chiefId, sections } = useDerived(({ bots, groups, sections: teams }) =>
    groupSidebarBots({
      bots: bots.filter((bot) => matchesBot(bot, query)),
      groups: groups.filter((group) => matchesGroup(group, query)),
      teams: teams.filter((team) => anyIncludes([team], query)),
    }),
  );
  const isLoading = useAppStore(({ hydrated, bots }) => !hydrated && bots.length === 0);
  const storedOrder = useSectionKeys(SECTION_ORDER);
  const foldedKeys = useSectionKeys(COLLAPSED_SECTIONS);
  const [announcement, setAnnouncement] = useState("");
  const list = useRef<HTMLDivElement>(null);
  useResultsFromTop(list, query);

  const keys = applyStoredOrder(
    sections.map(({ key }) => key),
    storedOrder,
  );
  const sectionsInteractive = density !== "icons" && query === "";
  const canMove = sectionsInteractive && keys.length > 1;

  function reorderSections(moved: SectionKey, next: readonly SectionKey[]) {
    if (!sectionsInteractive || sameOrder(next, keys)) return;
    const order = mergeIntoStoredOrder(storedOrder, next);
    saveSectionKeys(SECTION_ORDER, order);
    const position = next.indexOf(moved) + 1;
    setAnnouncement(
      translate("sidebar.section.moved", { name: sectionFallbackLabel(moved), position, count: next.length }),
    );
  }
  function toggleSection(key: SectionKey) {
    const folded = foldedKeys.includes(key) ? foldedKeys.filter((other) => other !== key) : [...foldedKeys, key];
    saveSectionKeys(COLLAPSED_SECTIONS, folded);
  }
  const findKey = (data: string) => keys.find((key) => key === data);
  const reordering = useReordering({
    type: SECTION_DRAG_TYPE,
    write: (key) => key,
    read: findKey,
    isEnabled: canMove,
    onDrop(data, targetData, place) {
      const key = findKey(data);
      const target = findKey(targetData);
      if (key && target) reorderSections(key, moveBeside(keys, key, target, place));
    },
  });

  return (
    <div
      ref={list}
      className={
        density === "icons"
          ? "relative min-h-0 flex-1 overflow-y-auto"
          : "relative mt-1 min-h-0 flex-1 overflow-y-auto px-2 pb-2"
      }
    >
      {isLoading && <LoadingRows density={density} />}
      {query.length === 1 && !chiefId && sections.length === 0 && (
        <p className="px-2.5 py-2 text-ink-secondary">{translate("sidebar.noMatch", { query: typed.trim() })}</p>
      )}
      {chiefId && (
        <ul>
          <BotRow botId={chiefId} density={density} query={query} />
        </ul>
      )}
      <RoomsList density={density} query={query} />
      {keys.map((key) => {
        const section = sections.find((other) => other.key === key);
        if (!section) return null;
        const isOlder = areGroupsOld && key === "builtin:channels";
        return (
          <SectionBlock
            key={key}
            section={section}
            name={isOlder ? translate("rooms.olderSection") : sectionFallbackLabel(key)}
            density={density}
            query={query}
            isFolded={sectionsInteractive && foldedKeys.includes(key)}
            onToggle={sectionsInteractive ? () => toggleSection(key) : undefined}
            onMove={canMove ? (offset) => reorderSections(key, moveInList(keys, key, offset)) : undefined}
            handleProps={reordering.handle(key)}
            isDragged={reordering.isDragged(key)}
            dropProps={reordering.target(key)}
            dropLine={<DropLine place={reordering.dropPlace(key)} />}
          />
        );
      })}
      <MessageSearchResults query={typed} onLanded={onLanded} />
      <p role="status" className="sr-only">
        {announcement}
      </p>
    </div>
  );
}

/** Placeholder rows until the bots have loaded. The main pane says what is loading. */
function LoadingRows({ density }: { readonly density: Density }) {
  const isTile = density === "icons";
  return ["w-20", "w-28", "w-16", "w-24"].map((width) => (
    <div
      key={width}
      className={classNames("flex items-center gap-2.75", isTile ? "h-14.5 justify-center" : "h-12.5 px-2.5")}
    >
      <Skeleton className={classNames("rounded-full!", isTile ? "size-11" : "size-8")} />
      {!isTile && (
        <span className="grid gap-1.5">
          <Skeleton className={classNames("h-3", width)} />
          <Skeleton className="h-2.5 w-36" />
        </span>
      )}
    </div>
  ));
}
