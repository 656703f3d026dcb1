import { type RoomSummary, roomSummarySchema } from "@shared/rooms/cloud-rooms";
import { Plus } from "lucide-react";
import { useCallback, useState } from "react";
import { z } from "zod";
import { translate } from "@/lib/language/translate";
import { useLoading } from "@/lib/loading/use-loading";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { foldText } from "@/lib/text/fold-text";
import { Button, Dialog, ErrorLine, LoadingRows, SearchField } from "@/ui";
import { LoadedView } from "@/ui/loaded-view";
import { cloudRoomPath, fetchCloudRoomsApi, RoomsRequestError } from "../client/request";
import { cloudRooms, useCloudRoomsStore } from "../client/store";
import { joinRoom, roomActionOptions } from "../room-list/room-changes";
import { type BotRoomsPanelProps, RoomsBotSelect } from "./bot-select";
import { RoomsOffNotice } from "./rooms-off";

export interface BrowseRoomsPanelProps extends BotRoomsPanelProps {
  readonly onCreate: () => void;
}

const listResponse = z.object({ rooms: z.array(roomSummarySchema) });

/** Lists all rooms of a bot, which the user can open or join. */
export function BrowseRoomsPanel(props: BrowseRoomsPanelProps) {
  const { bot, onOpen, onCreate, onClose } = props;
  const [search, setSearch] = useState("");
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
        <div className="min-h-40">
          <RoomsOfBot key={bot.id} bot={bot} wanted={foldText(search.trim())} onOpen={onOpen} />
        </div>
      </div>
    </Dialog>
  );
}

interface RoomsOfBotProps extends Pick<BotRoomsPanelProps, "bot" | "onOpen"> {
  /** The search text in lower case. It may occur in a room's name or topic. */
  readonly wanted: string;
}

function RoomsOfBot({ bot, wanted, onOpen }: RoomsOfBotProps) {
  const { loaded, reload } = useLoading(useCallback(() => loadRooms(bot.id), [bot.id]));
  const mine = useCloudRoomsStore(({ rooms }) => rooms);
  const joining = useNamedAction();

  function joinAndOpen({ room_id: roomId, name }: RoomSummary) {
    const join = () => joinRoom(cloudRoomPath({ projectId: bot.id, roomId })).then(cloudRooms.reload);
    void joining.run(roomId, join, () => onOpen(roomId), roomActionOptions(name, "rooms.joinFailed"));
  }
  if (loaded.status === "failed" && loaded.error instanceof RoomsRequestError) {
    const problem = loaded.error.problemKind("list");
    if (problem === "disabled") {
      return <RoomsOffNotice bots={[bot]} actionLabel={translate("rooms.turnOn")} onEnabled={reload} />;
    }
    if (problem === "unavailable" || problem === "not-offered") {
      return <ErrorLine text={translate("rooms.unavailable")} />;
    }
  }
  if (joining.error) return <ErrorLine text={joining.error} />;
  return (
    <LoadedView of={{ loaded, reload }} loading={<LoadingRows label={translate("rooms.loadingOlder")} />}>
      {renderRooms}
    </LoadedView>
  );

  function renderRooms(rooms: readonly RoomSummary[]) {
    const shown = rooms
      .filter(({ archived_at, name, topic }) => {
        return !archived_at && foldText(`${name}\n${topic ?? ""}`).includes(wanted);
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
                <span className="block truncate text-ink-secondary text-sm">{roomDetail(room, isJoined)}</span>
              </span>
              {isJoined ? (
                <Button onClick={() => onOpen(room.room_id)}>{translate("rooms.open")}</Button>
              ) : (
                <Button busy={joining.running === room.room_id} onClick={() => joinAndOpen(room)}>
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

async function loadRooms(botId: string): Promise<readonly RoomSummary[]> {
  return listResponse.parse(await fetchCloudRoomsApi(`/${encodeURIComponent(botId)}/all`)).rooms;
}

function roomDetail({ member_count, topic }: RoomSummary, isJoined: boolean): string {
  const count = member_count !== undefined && memberCountLabel(member_count);
  return [isJoined && translate("rooms.joined"), count, topic].filter(Boolean).join(" · ");
}

export function memberCountLabel(count: number): string {
  return translate(count === 1 ? "rooms.memberOne" : "rooms.memberMany", { count });
}
