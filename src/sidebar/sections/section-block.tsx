import { UserPlus } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { BotRow } from "../bots/bot-row";
import type { Density } from "../density";
import { GroupRow } from "../groups/group-row";
import { useSidebar } from "../sidebar-context";
import { SectionHeader, type SectionHeaderProps } from "./section-header";
import { isEmpty } from "./sidebar-contents";

export interface SectionBlockProps extends SectionHeaderProps {
  readonly density: Density;
  readonly query: string;
  /** Props that make the section a drop target for reordering. */
  readonly dropProps: ComponentProps<"section">;
  readonly dropLine: ReactNode;
}

/** One sidebar section: its header and, unless collapsed, its rows. */
export function SectionBlock({ density, query, dropProps, dropLine, ...headerProps }: SectionBlockProps) {
  const { section, name, isFolded, onToggle } = headerProps;
  const { open } = useSidebar();
  const { team } = section;
  const botRow = (botId: string) => <BotRow key={botId} botId={botId} density={density} query={query} />;
  return (
    <section
      data-sidebar-section-id={section.key}
      aria-label={name}
      className={density === "icons" ? "relative" : "relative mt-1.5 first:mt-0"}
      {...dropProps}
    >
      {dropLine}
      {density !== "icons" && <SectionHeader {...headerProps} />}
      {!isFolded && (
        <ul className={density === "icons" ? "grid justify-items-center gap-1 pb-1" : undefined}>
          {section.chiefIds.map(botRow)}
          {section.groupIds.map((groupId) => (
            <GroupRow key={groupId} groupId={groupId} density={density} query={query} />
          ))}
          {section.botIds.map(botRow)}
          {team !== undefined && onToggle && isEmpty(section) && (
            <li>
              <button
                type="button"
                aria-label={translate("team.addBotsTo", { name })}
                className="-outline-offset-2 flex h-9 w-full items-center gap-2.75 rounded-md px-3.5 text-ink-secondary transition-colors hover:bg-raised/60 hover:text-ink"
                onClick={() => open({ kind: "add-to-team", team })}
              >
                <UserPlus />
                {translate("team.addBots")}
              </button>
            </li>
          )}
        </ul>
      )}
    </section>
  );
}
