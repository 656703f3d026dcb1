import { ExternalLink } from "lucide-react";
import { useId, useState } from "react";
import { trackEvent } from "@/lib/analytics/analytics";
import { openExternalLink } from "@/lib/links/open-link";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { phoneNav } from "@/lib/phone/phone-nav";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { useDispatch } from "@/store";
import { Button, Chip, ErrorLine, IconButton, TextField } from "@/ui";
import { TeamFace } from "../team-faces";
import type { ImportedTeam } from "../use-import-team";
import type { ScoutedProject } from "./use-project-scout";

/** Assigned in turn to the community bots that the user adds to the team. */
const DIRECTORY_BOT_COLORS = ["cyan", "red", "purple", "green", "orange"];

/** A bot of the community directory that suits the project. */
interface DirectoryBot {
  readonly slug: string;
  readonly name: string;
  readonly category?: string;
  /** The words of the project for which the bot was suggested. */
  readonly matched: readonly string[];
  readonly detailUrl: string;
  readonly prompt: string;
}

interface ScoutResultProps {
  readonly project: ScoutedProject;
  readonly onImported: (team: ImportedTeam) => void;
}

/** The suggested team, and the form that creates it with a group chat. */
export function ScoutResult({ project, onImported }: ScoutResultProps) {
  const { folder, profile, suggestion } = project;
  const { members } = suggestion.manifest.team;
  const query = `cwd=${encodeURIComponent(folder)}`;
  const { loaded } = useApiResource<{ directory?: readonly DirectoryBot[] }>(`/api/teams/scout/directory?${query}`);
  const directory = loaded.value?.directory ?? []; // the team can be created without it
  const [pickedSlugs, setPickedSlugs] = useState<readonly string[]>([]);
  const [roomName, setRoomName] = useState(suggestion.roomName);
  const creating = useAction<ImportedTeam>({ title: `Create the team for ${profile.name}` });
  const dispatch = useDispatch();

  async function createGroupChat(attemptId: string) {
    const picked = directory.filter(({ slug }) => pickedSlugs.includes(slug)).map(memberFromDirectory);
    const manifest = {
      ...suggestion.manifest,
      team: { ...suggestion.manifest.team, members: [...members, ...picked] },
    };
    const name = roomName.trim() || suggestion.roomName;
    const { bots, group } = await fetchLocalApi<{ bots: readonly Bot[]; group?: Group }>(
      `/api/teams/import?mode=project&${query}&room=${encodeURIComponent(name)}`,
      { method: "POST", json: manifest, attemptId },
    );
    for (const bot of bots) dispatch({ type: "botAdded", bot });
    if (group) {
      dispatch({ type: "groupPatched", group: { ...group, messages: [] } });
      dispatch({ type: "select", id: group.id });
      phoneNav.openChat();
    }
    trackEvent("team_imported", { members: bots.length, source: "scout", mode: "project" });
    return { name, members: bots.length, skippedRooms: 0 };
  }

  return (
    <div className="mt-6 flex flex-col gap-6">
      <section className="wrap-anywhere">
        <h3 className="font-semibold text-lg">{profile.name}</h3>
        <p className="mt-1 max-w-prose text-ink-secondary">{profile.summary}</p>
        <div className="mt-2 flex flex-wrap gap-1.5">
          {profile.stacks.map((stack) => (
            <Chip key={stack} outlined>
              {stack}
            </Chip>
          ))}
        </div>
      </section>
      <section>
        <h3 className="mb-2 font-medium">Suggested team</h3>
        <ul className="grid grid-cols-1 gap-x-8 md:grid-cols-2">
          {members.map(({ key, name, title }, index) => (
            <li key={key} className="flex items-center gap-3 border-t py-2.5">
              <TeamFace color={index} mood={index} size={36} label={name} />
              <div className="min-w-0 flex-1">
                <p className="truncate">
                  <span className="font-medium">{name}</span>
                  <span className="text-ink-secondary"> · {title}</span>
                </p>
                <p className="text-ink-secondary text-sm">{suggestion.reasons[key]}</p>
              </div>
            </li>
          ))}
        </ul>
      </section>
      {directory.length > 0 && (
        <section>
          <h3 className="mb-2 font-medium">From the community directory — tick to add</h3>
          <ul className="grid grid-cols-1 gap-x-8 md:grid-cols-2">
            {directory.map((bot) => (
              <DirectoryRow
                key={bot.slug}
                bot={bot}
                isPicked={pickedSlugs.includes(bot.slug)}
                onPick={(isPicked) => {
                  const others = pickedSlugs.filter((slug) => slug !== bot.slug);
                  setPickedSlugs(isPicked ? [...others, bot.slug] : others);
                }}
              />
            ))}
          </ul>
        </section>
      )}
      <section className="border-t pt-4">
        <div className="flex flex-wrap gap-2">
          <TextField
            label="Group chat name"
            className="min-w-56 flex-1"
            value={roomName}
            onChange={({ target }) => setRoomName(target.value)}
          />
          <Button
            size="large"
            variant="accent"
            busy={creating.isRunning}
            onClick={() => void creating.run(createGroupChat, onImported)}
          >
            {creating.isRunning ? "Creating…" : "Create group chat"}
          </Button>
        </div>
        <p className="mt-2 text-ink-secondary text-sm">
          Creates the team as new bots, opens a group chat for them, and points its working folder here.
        </p>
        <ErrorLine text={creating.error} />
      </section>
    </div>
  );
}

interface DirectoryRowProps {
  readonly bot: DirectoryBot;
  readonly isPicked: boolean;
  readonly onPick: (isPicked: boolean) => void;
}

function DirectoryRow({ bot: { name, category, matched, detailUrl }, isPicked, onPick }: DirectoryRowProps) {
  const id = useId();
  return (
    <li className="flex items-center gap-3 border-t py-2.5">
      <input
        id={id}
        type="checkbox"
        className="size-4 flex-none accent-accent"
        checked={isPicked}
        onChange={({ target }) => onPick(target.checked)}
      />
      <label htmlFor={id} className="min-w-0 flex-1">
        <span className="block truncate">
          <span className="font-medium">{name}</span>
          {category && <span className="text-ink-secondary"> · {category}</span>}
        </span>
        <span className="block text-ink-secondary text-sm">Matches {matched.join(", ")}</span>
      </label>
      <IconButton
        icon={<ExternalLink />}
        label={`Read about ${name} in the community directory`}
        hint="Read this bot's page before adding it"
        onClick={() => openExternalLink(detailUrl)}
      />
    </li>
  );
}

function memberFromDirectory({ slug, name, category, prompt }: DirectoryBot, index: number) {
  return {
    key: `dir-${slug}`,
    name,
    title: category || "Community bot",
    description: prompt,
    appearance: { color: DIRECTORY_BOT_COLORS[index % DIRECTORY_BOT_COLORS.length] },
  };
}
