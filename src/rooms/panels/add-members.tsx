import type { RoomPerson } from "@shared/rooms/cloud-rooms";
import { Bot as BotIcon, MessagesSquare, UserPlus } from "lucide-react";
import { type ReactNode, useState } from "react";
import { translate } from "@/lib/language/translate";
import { foldText } from "@/lib/text/fold-text";
import { threadTitle } from "@/lib/threads/thread-title";
import { useDerived } from "@/store/use-derived";
import { Button, InitialsAvatar, PersonOrBotAvatar, SearchField, Spinner } from "@/ui";
import { LoadedView } from "@/ui/loaded-view";
import { fetchCloudRoomsApi } from "../client/request";
import { personName } from "../people/member-name";
import type { RoomControls } from "../view/room-controls";
import type { MemberChanges } from "./use-member-changes";

interface AddMembersProps {
  readonly controls: RoomControls;
  readonly changes: MemberChanges;
}

interface Candidate {
  readonly id: string;
  readonly avatar: ReactNode;
  readonly name: string;
  readonly detail?: string;
  readonly add: () => Promise<unknown>;
}

const KINDS = [
  { kind: "bot", icon: <BotIcon />, title: "rooms.addBotShort", label: "rooms.addBot" },
  { kind: "thread", icon: <MessagesSquare />, title: "rooms.addThreadShort", label: "rooms.addThread" },
  { kind: "person", icon: <UserPlus />, title: "rooms.addPersonShort", label: "rooms.addPerson" },
] as const;

type Kind = (typeof KINDS)[number]["kind"];

const MAX_THREADS = 100;

/** Adds a bot, one of its threads or a person to a room. */
export function AddMembers({ controls, changes }: AddMembersProps) {
  const [open, setOpen] = useState<Kind>();
  const List = open && { bot: AddBot, thread: AddThread, person: AddPerson }[open];
  return (
    <div>
      <div className="grid grid-cols-3 gap-2">
        {KINDS.map(({ kind, icon, title, label }) => (
          <Button
            key={kind}
            icon={icon}
            aria-label={translate(label)}
            aria-expanded={open === kind}
            className="aria-expanded:bg-raised-hover"
            onClick={() => setOpen(open === kind ? undefined : kind)}
          >
            {translate(title)}
          </Button>
        ))}
      </div>
      {List && (
        <List
          controls={controls}
          changes={changes}
          onAdded={() => setOpen((shown) => (shown === open ? undefined : shown))}
        />
      )}
    </div>
  );
}

interface AddListProps extends AddMembersProps {
  readonly onAdded: () => void;
}

function AddBot({ controls, ...list }: AddListProps) {
  const { base, room, participants } = controls;
  const seated = room.members.filter(({ deleted }) => !deleted).map(({ project_id }) => project_id);
  const candidates = participants.bots
    .filter(({ id, hidden }) => !hidden && !seated.includes(id))
    .map((bot) => ({
      id: bot.id,
      avatar: <PersonOrBotAvatar kind="session" label={bot.name} bot={bot} />,
      name: bot.name,
      add: () => fetchCloudRoomsApi(`${base}/bots`, { method: "POST", body: { botId: bot.id, roomName: room.name } }),
    }));
  return <AddList {...list} candidates={candidates} hint={translate("rooms.addBotHint")} empty="rooms.noBotsToAdd" />;
}

function AddThread({ controls, ...list }: AddListProps) {
  const { base, room, participants } = controls;
  const [search, setSearch] = useState("");
  const seated = room.members.map(({ session_id }) => session_id);
  const threads = useDerived(({ bots }) =>
    bots
      .filter(({ hidden }) => !hidden)
      .flatMap(({ id, tasks }) => tasks.map((task) => ({ ...task, botId: id })))
      .filter(({ ownership }) => ownership !== "automated")
      .toSorted((one, other) => (other.updatedAt || other.createdAt) - (one.updatedAt || one.createdAt))
      .map((task) => ({ botId: task.botId, threadId: task.threadId, title: threadTitle(task) })),
  );
  const wanted = foldText(search.trim());
  const candidates = threads
    .flatMap(({ botId, threadId, title }) => {
      const bot = participants.bots.find(({ id }) => id === botId);
      const isMatch = foldText(`${title}\n${bot?.name}`).includes(wanted);
      return bot && isMatch && !seated.includes(threadId) ? { bot, threadId, title } : [];
    })
    .slice(0, MAX_THREADS)
    .map(({ bot, threadId, title }) => ({
      id: threadId,
      avatar: <PersonOrBotAvatar kind="session" label={title} bot={bot} />,
      name: title || translate("rooms.addThread"),
      detail: bot.name,
      add: () => fetchCloudRoomsApi(`${base}/sessions/${encodeURIComponent(threadId)}`, { method: "PUT" }),
    }));
  return (
    <AddList {...list} candidates={candidates} hint={translate("rooms.addThreadHint")} empty="rooms.noThreadsToAdd">
      <SearchField
        autoFocus
        label={translate("rooms.searchThreads")}
        placeholder={translate("rooms.searchThreads")}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
    </AddList>
  );
}

function AddPerson({ controls, ...list }: AddListProps) {
  const { base, room, participants } = controls;
  const members = room.members.map(({ user_id }) => user_id);
  const candidatesAmong = (people: readonly RoomPerson[]) =>
    people
      .filter(({ user_id }) => !members.includes(user_id))
      .map((person) => ({
        id: person.user_id,
        avatar: <InitialsAvatar label={personName(person)} />,
        name: personName(person),
        detail: person.name && person.email,
        add: () => fetchCloudRoomsApi(`${base}/people/${encodeURIComponent(person.user_id)}`, { method: "PUT" }),
      }));
  return (
    <LoadedView of={participants.loadingPeople} loading={translate("rooms.people")}>
      {(people) => <AddList {...list} candidates={candidatesAmong(people)} empty="rooms.noPeopleToAdd" />}
    </LoadedView>
  );
}

interface CandidatesProps extends Omit<AddListProps, "controls"> {
  readonly candidates: readonly Candidate[];
  readonly hint?: string;
  readonly empty: "rooms.noBotsToAdd" | "rooms.noThreadsToAdd" | "rooms.noPeopleToAdd";
  /** Content that is rendered above the list. */
  readonly children?: ReactNode;
}

function AddList({ candidates, hint, empty, children, changes, onAdded }: CandidatesProps) {
  return (
    <div className="mt-2 grid gap-2 rounded-lg p-2.5 inset-ring inset-ring-hairline">
      {hint && <p className="text-ink-secondary text-sm">{hint}</p>}
      {children}
      {candidates.length === 0 && <p className="text-ink-secondary">{translate(empty)}</p>}
      <ul className="max-h-64 overflow-y-auto">
        {candidates.map(({ id, avatar, name, detail, add }) => (
          <li key={id}>
            <button
              type="button"
              disabled={changes.busyId !== undefined}
              className="-outline-offset-2 flex min-h-10 w-full items-center gap-2.5 rounded-md px-2 text-start transition-colors enabled:hover:bg-raised disabled:opacity-45 phone:min-h-12"
              onClick={() => changes.run(id, add, onAdded)}
            >
              {avatar}
              <span className="min-w-0 flex-1 truncate">{name}</span>
              {detail && <span className="max-w-1/2 truncate text-ink-secondary text-sm">{detail}</span>}
              {changes.busyId === id && <Spinner />}
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}
