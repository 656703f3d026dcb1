import { MessageSquare, User, Users, Wrench } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import type { SearchHit } from "@/lib/records/search-hit";
import { BotAvatar } from "@/mascot";
import { useAppStore } from "@/store";
import { HitSnippet } from "@/threads";
import { Plate } from "@/ui";
import type { PaletteEntry } from "./palette-entries";

export function PaletteRow({ entry }: { readonly entry: PaletteEntry }) {
  if (entry.kind === "bot") {
    const { bot } = entry;
    return (
      <NameLine icon={<BotAvatar bot={bot} size={20} label="" animated={false} />} name={bot.name} more={bot.title} />
    );
  }
  if (entry.kind === "group") return <NameLine icon={<Mark icon={<Users />} />} name={entry.group.name} />;
  const { hit } = entry;
  return (
    <>
      <HitMark hit={hit} />
      <span className="min-w-0 flex-1">
        <span className="block truncate text-ink-secondary text-sm">
          {hit.name}
          {!hit.onActivePath && ` · ${translate("search.otherVersion")}`}
          {hit.task && hit.kind !== "thread" && ` · ${hit.task}`}
        </span>
        <span className="block truncate">
          <HitSnippet {...hit} />
        </span>
      </span>
    </>
  );
}

/** The icon of a search hit: it distinguishes thread titles, tool calls, user messages and bot messages. */
function HitMark({ hit: { botId, kind, role } }: { readonly hit: SearchHit }) {
  const bot = useAppStore(({ bots }) => bots.find(({ id }) => id === botId));
  if (kind === "thread" || !bot) return <Mark icon={<MessageSquare />} />;
  if (kind === "activity") return <Mark icon={<Wrench />} />;
  return role === "user" ? <Mark icon={<User />} /> : <BotAvatar bot={bot} size={20} label="" animated={false} />;
}

function NameLine({ icon, name, more }: { readonly icon: ReactNode; readonly name: string; readonly more?: string }) {
  return (
    <>
      {icon}
      <span className="max-w-2/3 flex-none truncate font-medium">{name}</span>
      {more && <span className="min-w-0 truncate text-ink-secondary text-sm">{more}</span>}
    </>
  );
}

function Mark({ icon }: { readonly icon: ReactNode }) {
  return (
    <Plate>
      <span className="contents [&_.lucide]:size-3">{icon}</span>
    </Plate>
  );
}
