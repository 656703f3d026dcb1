import { reasonOf } from "@shared/errors/reason";
import { type RoomSummary, roomSummarySchema } from "@shared/rooms/cloud-rooms";
import { Plus } from "lucide-react";
import { useEffect, useState } from "react";
import { z } from "zod";
import { translate } from "@/lib/language/translate";
import { currentIdentity } from "@/lib/session/identity";
import { Button, Dialog, ErrorLine, SearchField, Spinner } from "@/ui";
import { cloudRoomPath, fetchCloudRoomsApi, RoomsRequestError } from "../client/request";
import { useCloudRoomsStore } from "../client/store";
import { type BotRoomsPanelProps, RoomsBotSelect } from "./bot-select";
import { RoomsOffNotice } from "./rooms-off";

export interface BrowseRoomsPanelProps extends BotRoomsPanelProps {
  readonly onCreate: () => void;
}

type Listed = { readonly rooms: readonly RoomSummary[] } | { readonly problem: string } | "off";

const listResponse = z.object({ rooms: z.array(roomSummarySchema) });

/** All rooms of a bot, to open or to join. */
export function BrowseRoomsPanel(props: BrowseRoomsPanelProps) {
  const { bot, onOpen, onCreate, onClose } = props;
  const mine = useCloudRoomsStore(({ rooms }) => rooms);
  const [listed, setListed] = useState<{ readonly botId: string; readonly result: Listed }>();
  const [reloads, setReloads] = useState(0);
  const [search, setSearch] = useState("");
  const [joiningId, setJoiningId] = useState<string>();
  const botId = bot.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: `reloads` requests the list again
  useEffect(() => {
    let isCurrent = true;
    void loadRooms(botId).then((result) => isCurrent && setListed({ botId, result }));
    return () => {
      isCurrent = false;
    };
  }, [botId, reloads]);
  const result = listed?.botId === botId ? listed.result : undefined;

  async function join({ room_id }: RoomSummary) {
    const userId = currentIdentity()?.userId;
    if (!userId) return;
    setJoiningId(room_id);
    try {
      const room = cloudRoomPath({ projectId: botId, roomId: room_id });
      await fetchCloudRoomsApi(`${room}/people/${encodeURIComponent(userId)}`, { method: "PUT" });
      onOpen(room_id);
    } catch (failure) {
      const problem = reasonOf(failure) || translate("rooms.joinFailed");
      // Meanwhile, another bot may have been chosen.
      setListed((shown) => (shown?.botId === botId ? { botId, result: { problem } } : shown));
    }
    setJoiningId(undefined);
  }
  return (
    <Dialog
      title={translate("rooms.title")}
      description={translate("rooms.browseDescription")}
      onClose={onClose}
      footer={
        <Button size="large" variant="accent" icon={<Plus />} onClick={onCreate}>
          {translate("rooms.createRoom")}
        </Button>
      }
    >
      <div className="grid grid-cols-1 gap-3">
        <RoomsBotSelect label={translate("rooms.roomsOf")} {...props} />
        <SearchField
          autoFocus
          label={translate("rooms.searchRooms")}
          placeholder={translate("rooms.searchRooms")}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
        <div className="min-h-40">{renderResult()}</div>
      </div>
    </Dialog>
  );

  function renderResult() {
    if (!result) return <Spinner label={translate("rooms.loadingOlder")} className="mx-auto mt-6 block" />;
    if (result === "off") {
      const reload = () => setReloads(reloads + 1);
      return <RoomsOffNotice bots={[bot]} actionLabel={translate("rooms.turnOn")} onEnabled={reload} />;
    }
    if ("problem" in result) return <ErrorLine text={result.problem} />;
    const wanted = search.trim().toLowerCase();
    const shown = result.rooms
      .filter(({ archived_at, name, topic }) => {
        return !archived_at && (name.includes(wanted) || topic?.toLowerCase().includes(wanted));
      })
      .toSorted((one, other) => one.name.localeCompare(other.name));
    if (shown.length === 0) {
      return <p className="text-ink-secondary">{translate(wanted ? "rooms.noRooms" : "rooms.noRoomsYet")}</p>;
    }
    return (
      <ul className="-mx-2">
        {shown.map((room) => {
          const isJoined = mine.some(({ room_id }) => room_id === room.room_id);
          return (
            <li key={room.room_id} className="flex min-h-12 items-center gap-3 rounded-md px-2 py-1 hover:bg-raised/60">
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium">{room.name}</span>
                <span className="block truncate text-ink-secondary text-sm">{detailOf(room, isJoined)}</span>
              </span>
              {isJoined ? (
                <Button onClick={() => onOpen(room.room_id)}>{translate("rooms.open")}</Button>
              ) : (
                <Button busy={joiningId === room.room_id} onClick={() => join(room)}>
                  {translate("rooms.join")}
                </Button>
              )}
            </li>
          );
        })}
      </ul>
    );
  }
}

async function loadRooms(botId: string): Promise<Listed> {
  try {
    return { rooms: listResponse.parse(await fetchCloudRoomsApi(`/${encodeURIComponent(botId)}/all`)).rooms };
  } catch (failure) {
    const problem = failure instanceof RoomsRequestError ? failure.problem("list") : "error";
    if (problem === "disabled") return "off";
    if (problem === "unavailable" || problem === "not-offered") return { problem: translate("rooms.unavailable") };
    return { problem: reasonOf(failure) || translate("rooms.loadError") };
  }
}

function detailOf({ member_count, topic }: RoomSummary, isJoined: boolean): string {
  const count = member_count !== undefined && memberCountLabel(member_count);
  return [isJoined && translate("rooms.joined"), count, topic].filter(Boolean).join(" · ");
}

export function memberCountLabel(count: number): string {
  return translate(count === 1 ? "rooms.memberOne" : "rooms.memberMany", { count });
}
