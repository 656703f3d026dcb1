import { readSectionKeys, SECTION_ORDER } from "@/lib/bots/section-keys";
import type { AppState } from "@/store";
import { groupSidebarBots } from "./sidebar-contents";
import { applyStoredOrder } from "./stored-order";

/** Bot ids in sidebar order, including those in collapsed sections. */
export function listedBotIds({ bots, groups, sections: teams }: AppState): readonly string[] {
  const { chiefId, sections } = groupSidebarBots({ bots, groups, teams });
  const keys = applyStoredOrder(
    sections.map(({ key }) => key),
    readSectionKeys(SECTION_ORDER),
  );
  const ids = sections
    .toSorted((one, other) => keys.indexOf(one.key) - keys.indexOf(other.key))
    .flatMap(({ chiefIds, botIds }) => [...chiefIds, ...botIds]);
  return chiefId ? [chiefId, ...ids] : ids;
}
