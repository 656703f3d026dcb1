import { Plus } from "lucide-react";
import { type UIEvent, useDeferredValue, useState } from "react";
import { collapsedPhoneTeams } from "@/lib/bots/section-keys";
import { translate } from "@/lib/language/translate";
import { phoneNav } from "@/lib/phone/phone-nav";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { useStoredValue } from "@/lib/storage/stored-value";
import { cloudRooms, RoomsList } from "@/rooms";
import { useAppStore, useDispatch } from "@/store";
import { useDerived } from "@/store/use-derived";
import { MessageSearchResults } from "@/threads";
import { Button, IconButton, Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ListHeader, QuietLine } from "../lists/list-header";
import { PullToRefresh } from "../lists/pull-to-refresh";
import { SearchBar } from "../lists/search-bar";
import { PhoneNewRoomSheet, PhoneNewSheet, PhoneNewTeamSheet } from "../sheets/new-sheets";
import { PhoneTeamMenuSheet } from "../sheets/team-sheets";
import { allTeamNames, type HomeContents, homeContents } from "./home-contents";
import { PhoneBotMenu } from "./phone-bot-menu";
import { PhoneBotRow } from "./phone-bot-row";
import { PhoneGroupRow } from "./phone-group-row";
import { PhoneTabBar } from "./phone-tab-bar";
import { PhoneTeam } from "./phone-team";
import { WorkspaceSwitcher } from "./workspace-switcher";

/** The minimum length of a search text for which messages are searched too. */
const MESSAGE_QUERY_LENGTH = 2;

const COMPACT_AFTER_PX = 24;
/**
 * The header is collapsed only if the list can scroll at least this far. In a shorter list, collapsing it would end the
 * scrolling, which would expand it again.
 */
const COMPACT_MIN_OVERFLOW_PX = 160;

type HomeSheet =
  | { readonly kind: "new" | "new-room" | "new-team" }
  | { readonly kind: "bot"; readonly botId: string }
  | { readonly kind: "team"; readonly team: string };

/** The phone's first screen: all bots, rooms and teams. */
export function PhoneHome() {
  const [typed, setTyped] = useState("");
  const [isCompact, setCompact] = useState(false);
  const [sheet, setSheet] = useState<HomeSheet>();
  const query = useDeferredValue(typed);
  function followScroll({ currentTarget: { scrollTop, scrollHeight, clientHeight } }: UIEvent<HTMLElement>) {
    setCompact(scrollTop > COMPACT_AFTER_PX && scrollHeight - clientHeight > COMPACT_MIN_OVERFLOW_PX);
  }
  return (
    <div className="flex min-w-0 flex-1 flex-col">
      <HomeHeader isCompact={isCompact} onNew={() => setSheet({ kind: "new" })} />
      <div
        className={classNames(
          "grid flex-none transition-[grid-template-rows,opacity] duration-fold",
          isCompact && !typed ? "invisible grid-rows-[0fr] opacity-0" : "grid-rows-[1fr]",
        )}
      >
        <div className="min-h-0 overflow-hidden pt-0.5">
          <SearchBar
            label={translate("sidebar.searchAria")}
            placeholder={translate("sidebar.search")}
            value={typed}
            onChange={setTyped}
          />
        </div>
      </div>
      <PullToRefresh className="pb-4" onScroll={followScroll}>
        <MessageSearchResults
          query={typed}
          onLanded={() => {
            setTyped("");
            phoneNav.openChat();
          }}
        />
        <RoomsList density="phone" query={query} />
        <HomeList query={query} onShow={setSheet} />
      </PullToRefresh>
      <PhoneTabBar />
      {sheet && <HomeSheets sheet={sheet} onShow={setSheet} />}
    </div>
  );
}

function HomeHeader({ isCompact, onNew }: { readonly isCompact: boolean; readonly onNew: () => void }) {
  return (
    <header
      className={classNames(
        "flex flex-none items-center gap-2 border-b px-4 transition-[height,border-color] duration-fold",
        isCompact ? "h-13" : "h-17 border-transparent",
      )}
    >
      <WorkspaceSwitcher isCompact={isCompact} />
      <IconButton
        icon={<Plus />}
        label={translate("phone.new.title")}
        variant="raised"
        className="rounded-full!"
        onClick={onNew}
      />
    </header>
  );
}

interface HomeListProps {
  readonly query: string;
  readonly onShow: (sheet: HomeSheet) => void;
}

function HomeList({ query, onShow }: HomeListProps) {
  const isLoaded = useAppStore(({ hydrated }) => hydrated);
  const contents = useDerived((state) => homeContents(state, query));
  const hasCloudRooms = useCloudRoomsEnabled(); // Their list, with its own heading, is above this one.
  const dispatch = useDispatch();
  const { botCount, pinned, rooms, teams, otherBots, bands } = contents;
  if (!isLoaded && botCount === 0) return <LoadingRows />;

  const openMenu = (botId: string) => onShow({ kind: "bot", botId });
  const botRows = (ids: readonly string[]) => ids.map((id) => <PhoneBotRow key={id} botId={id} onMenu={openMenu} />);
  const roomRows = rooms.length > 0 && (
    <>
      <ListHeader>{translate(hasCloudRooms ? "rooms.olderSection" : "phone.rooms")}</ListHeader>
      <ul>
        {rooms.map((id) => (
          <PhoneGroupRow key={id} groupId={id} />
        ))}
      </ul>
    </>
  );
  return (
    <>
      {pinned.length > 0 && (
        <>
          <ListHeader>{translate("phone.pinned")}</ListHeader>
          <ul>{botRows(pinned)}</ul>
        </>
      )}
      {roomRows}
      {teams ? (
        <>
          <Teams teams={teams} isSearching={query.trim() !== ""} botRows={botRows} onShow={onShow} />
          {otherBots.length > 0 && <ListHeader>{translate("phone.team.otherBots")}</ListHeader>}
          <ul>{botRows(otherBots)}</ul>
        </>
      ) : (
        <>
          {(hasCloudRooms || roomRows) && otherBots.length > 0 && (
            <ListHeader>{translate("sidebar.section.bots")}</ListHeader>
          )}
          {bands.map(({ band, bots }) => (
            <section key={band}>
              {bands.length > 1 && <ListHeader>{translate(`phone.band.${band}`)}</ListHeader>}
              <ul>{botRows(bots)}</ul>
            </section>
          ))}
        </>
      )}
      {botCount === 0 && (
        <div className="flex flex-col items-center gap-3 px-8 pt-20 text-center">
          <p className="font-semibold text-xl">{translate("phone.noBots")}</p>
          <p className="text-balance text-ink-secondary">{translate("phone.noBotsHint")}</p>
          <Button size="large" variant="accent" onClick={() => dispatch({ type: "toggleNewBot", open: true })}>
            {translate("sidebar.newBot")}
          </Button>
        </div>
      )}
      {shouldShowNoMatch(contents, query) && <QuietLine>{translate("phone.noMatch")}</QuietLine>}
    </>
  );
}

/** For longer queries, the message search says itself that nothing was found. */
function shouldShowNoMatch({ botCount, pinned, rooms, teams = [], otherBots }: HomeContents, query: string): boolean {
  const found = pinned.length + rooms.length + otherBots.length + teams.length;
  return botCount > 0 && found === 0 && query.trim().length < MESSAGE_QUERY_LENGTH;
}

interface TeamsProps {
  readonly teams: NonNullable<HomeContents["teams"]>;
  readonly isSearching: boolean;
  readonly botRows: (ids: readonly string[]) => React.ReactNode;
  readonly onShow: HomeListProps["onShow"];
}

function Teams({ teams, isSearching, botRows, onShow }: TeamsProps) {
  const collapsed = useStoredValue(collapsedPhoneTeams);
  return teams.map(({ name, bots, rooms }) => {
    const isCollapsed = collapsed.includes(name);
    const others = collapsed.filter((other) => other !== name);
    const count = bots.length + rooms.length;
    return (
      <PhoneTeam
        key={name}
        name={name}
        count={count}
        isCollapsed={isCollapsed && !isSearching}
        onToggle={() => collapsedPhoneTeams.set(isCollapsed ? others : [...others, name])}
        onMenu={() => onShow({ kind: "team", team: name })}
      >
        <ul>
          {botRows(bots)}
          {rooms.map((id) => (
            <PhoneGroupRow key={id} groupId={id} />
          ))}
        </ul>
        {count === 0 && <QuietLine>{translate("phone.team.empty")}</QuietLine>}
      </PhoneTeam>
    );
  });
}

interface HomeSheetsProps {
  readonly sheet: HomeSheet;
  readonly onShow: (sheet: HomeSheet | undefined) => void;
}

function HomeSheets({ sheet, onShow }: HomeSheetsProps) {
  const teams = useAppStore(allTeamNames);
  const hasCloudRooms = useCloudRoomsEnabled();
  const close = () => onShow(undefined);
  function startRoom() {
    if (!hasCloudRooms) return onShow({ kind: "new-room" });
    close();
    cloudRooms.openDialog({ mode: "create" });
  }
  switch (sheet.kind) {
    case "new":
      return <PhoneNewSheet onClose={close} onNewRoom={startRoom} onNewTeam={() => onShow({ kind: "new-team" })} />;
    case "new-room":
      return <PhoneNewRoomSheet teams={teams} onClose={close} />;
    case "new-team":
      return <PhoneNewTeamSheet onClose={close} />;
    case "bot":
      return <PhoneBotMenu botId={sheet.botId} teams={teams} onClose={close} />;
    case "team":
      return <PhoneTeamMenuSheet team={sheet.team} onClose={close} />;
  }
}

function LoadingRows() {
  return (
    <div role="status" aria-label={translate("app.empty.connecting")}>
      {["w-24", "w-32", "w-20", "w-28"].map((width) => (
        <div key={width} className="flex h-18 items-center gap-3.5 px-5">
          <Skeleton className="size-12.5 rounded-full!" />
          <span className="grid gap-2">
            <Skeleton className={classNames("h-4", width)} />
            <Skeleton className="h-3 w-44" />
          </span>
        </div>
      ))}
    </div>
  );
}
