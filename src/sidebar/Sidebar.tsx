import { LogOut, Plus } from "lucide-react";
import { useState } from "react";
import { currentBrand } from "@/lib/brand/brand";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAppStore, useDispatch } from "@/store";
import { IconButton, InitialsAvatar } from "@/ui";
import { BrandMark } from "@/ui/brand-mark";
import { BotRow } from "./BotRow";
import { ActiveThreads } from "./inbox/ActiveThreads";

export interface SidebarProps {
  /** Tells the phone to turn to the chat. */
  readonly onOpen?: () => void;
}

/** The bots with the threads of the chosen one, and whose account this is. */
export function Sidebar({ onOpen }: SidebarProps) {
  const botIds = useAppStore(({ bots }) => bots.filter(({ hidden }) => !hidden).map(({ id }) => id));
  const isCreating = useAppStore((state) => state.botCreationPending);
  const dispatch = useDispatch();
  return (
    <nav
      aria-label={translate("sidebar.aria")}
      className="flex h-full w-80 flex-none flex-col border-r bg-panel phone:w-full phone:border-r-0 phone:bg-app"
    >
      <header className="flex h-13.5 flex-none items-center gap-2.25 pr-2.5 pl-4.5">
        <BrandMark className="size-4.5" />
        <span className="flex-1 truncate font-semibold phone:text-xl">{currentBrand().name}</span>
        <ActiveThreads onOpen={onOpen} />
        <IconButton
          icon={<Plus />}
          label={translate("sidebar.newBot")}
          busy={isCreating}
          onClick={() => dispatch({ type: "newBot", onCreated: onOpen })}
        />
      </header>
      <ul className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">
        {botIds.map((botId) => (
          <BotRow key={botId} botId={botId} onOpen={onOpen} />
        ))}
      </ul>
      <Account />
    </nav>
  );
}

function Account() {
  const profile = useAppStore(({ config }) => config?.profile);
  const [isLeaving, setLeaving] = useState(false);
  const signOut = () => {
    setLeaving(true);
    fetchLocalApi("/api/auth/sign-out", { method: "POST" }).catch(() => setLeaving(false));
  };
  const name = profile?.name || translate("sidebar.profile.you");
  return (
    <footer className="flex flex-none items-center gap-2.5 border-t px-4 py-2">
      <InitialsAvatar label={name} />
      <p className="min-w-0 flex-1">
        <span className="block truncate">{name}</span>
        <span className="block truncate text-ink-secondary text-sm">{profile?.email}</span>
      </p>
      <IconButton icon={<LogOut />} label={translate("sidebar.menu.signOut")} busy={isLeaving} onClick={signOut} />
    </footer>
  );
}
