import { Check, X } from "lucide-react";
import { type ReactNode, useState } from "react";
import { translate } from "@/lib/language/translate";
import { uniqueName } from "@/lib/names/unique-name";
import type { Bot } from "@/lib/records/bot";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { countOf } from "@/lib/text/count-of";
import { BotAvatar } from "@/mascot";
import { botExpression } from "@/mascot/bot-expression";
import { useAppStore } from "@/store";
import { Button, CardGrid, CardItem, ErrorLine, IconButton, ToolPage } from "@/ui";
import { BACKUP_LEFT_OUT_TEXT } from "./files/backup-file";
import type { TeamFileMember, TeamFileSummary } from "./files/team-file";

export interface TeamPreviewProps {
  readonly team: TeamFileSummary;
  readonly error: string;
  readonly isImporting: boolean;
  readonly onImport: () => void;
  readonly onBack: () => void;
  /** Closes the whole library. */
  readonly onClose: () => void;
}

/** A preview of the team that an import would add. */
export function TeamPreview({ team, error, isImporting, onImport, onBack, onClose }: TeamPreviewProps) {
  const hasCloudRooms = useCloudRoomsEnabled();
  const existingBots = useExistingBots(isImporting);
  const skills = team.kind === "package" ? team.skills : [];
  return (
    <ToolPage
      isInLayer
      title={team.name}
      description={summaryOf(team)}
      backLabel="Back to recipes"
      isBackDisabled={isImporting}
      onBack={onBack}
      actions={<IconButton icon={<X />} label="Close recipes" disabled={isImporting} onClick={onClose} />}
      footer={<Footer team={team} existingBots={existingBots} isImporting={isImporting} onImport={onImport} />}
    >
      {team.description && <p className="max-w-prose text-ink-secondary">{team.description}</p>}
      {team.kind === "backup" && team.warnings.length > 0 && (
        <Box title="Backup notes">
          {team.warnings.map((warning, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and warnings can repeat
            <p key={index}>{warning}</p>
          ))}
        </Box>
      )}
      {team.kind !== "team" && <Counts team={team} hasCloudRooms={hasCloudRooms} />}
      {skills.length > 0 && (
        <Box title="Included skills — disabled on import">
          <p>{skills.join(", ")}</p>
          <p>
            Review each skill in its bot profile before enabling it. Imported instructions do not run automatically.
          </p>
        </Box>
      )}
      <Members members={team.members} existingBots={existingBots} />
      <p className="flex gap-2.5 text-ink-secondary">
        <Check className="mt-0.5 text-success" />
        <span className="max-w-prose">{importNote(team, hasCloudRooms)}</span>
      </p>
      <ErrorLine text={error} />
    </ToolPage>
  );
}

function summaryOf(team: TeamFileSummary): string {
  const { length } = team.members;
  switch (team.kind) {
    case "backup":
      return `${countOf(length, "bot")} · ${countOf(team.conversations, "conversation")} · portable backup`;
    case "package":
      return `${countOf(length, "bot")} · Orvane recipe`;
    case "team":
      return `${length} ready-to-load bots`;
  }
}

/** The user's bots, without those that the running import has created so far. */
function useExistingBots(isImporting: boolean): readonly Bot[] {
  const bots = useAppStore((state) => state.bots);
  const [existing, setExisting] = useState(bots);
  if (!isImporting && existing !== bots) setExisting(bots);
  return existing;
}

function Box({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <section className="wrap-anywhere rounded-lg border bg-card px-4 py-3 text-ink-secondary">
      <h2 className="mb-1 font-medium text-ink">{title}</h2>
      {children}
    </section>
  );
}

interface CountsProps {
  readonly team: TeamFileSummary;
  readonly hasCloudRooms: boolean;
}

function Counts({ team: { kind, rooms, playbooks, routines, apps }, hasCloudRooms }: CountsProps) {
  const counts = [
    countOf(rooms, hasCloudRooms ? "room" : "group chat"),
    countOf(playbooks, "playbook"),
    countOf(routines, "paused routine"),
    ...(kind === "package" ? [countOf(apps.length, "connection")] : []),
  ];
  return (
    <ul className="flex flex-wrap gap-x-5 gap-y-1">
      {counts.map((count) => (
        <li key={count}>{count}</li>
      ))}
    </ul>
  );
}

interface MembersProps {
  readonly members: readonly TeamFileMember[];
  readonly existingBots: readonly Bot[];
}

function Members({ members, existingBots }: MembersProps) {
  const taken = new Set(existingBots.map(({ name }) => name.trim().toLowerCase()));
  return (
    <section>
      <h2 className="mb-2 font-medium">Team members</h2>
      <CardGrid>
        {members.map((member, index) => {
          const { name, title } = member;
          const newName = uniqueName(name, taken);
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and names can repeat
            <CardItem key={index}>
              <div className="flex items-center gap-3 p-3">
                <BotAvatar
                  bot={{ ...member, mascotProp: "none" }}
                  state={botExpression(member)}
                  size={36}
                  animated={false}
                />
                <div className="min-w-0 flex-1">
                  <p className="truncate font-medium">{newName}</p>
                  {newName !== name && <p className="truncate text-ink-secondary text-sm">New copy of {name}</p>}
                  <p className="truncate text-ink-secondary">{title || "General assistant"}</p>
                </div>
              </div>
            </CardItem>
          );
        })}
      </CardGrid>
    </section>
  );
}

function importNote(team: TeamFileSummary, hasCloudRooms: boolean): string {
  switch (team.kind) {
    case "backup":
      return team.archivedBots > 0
        ? `${BACKUP_LEFT_OUT_TEXT} ${team.archivedBots} archived bots will remain archived.`
        : BACKUP_LEFT_OUT_TEXT;
    case "package":
      return hasCloudRooms && team.rooms > 0
        ? "Each bot becomes a new Orvane project with its role and playbooks, and its rooms are set up for you in Rooms, here and on the web. Rooms is turned on for the new bots, and each one's computer starts to take its seat. Routines arrive paused and apps stay disconnected until you connect them."
        : "Each bot becomes a new Orvane project with its role and playbooks, and the group chats are set up for you. Routines arrive paused and apps stay disconnected until you connect them.";
    case "team":
      return "Only roles and appearance are loaded. Your conversations, account connections, permissions, and computer access stay private.";
  }
}

interface FooterProps extends Pick<TeamPreviewProps, "team" | "isImporting" | "onImport"> {
  readonly existingBots: readonly Bot[];
}

function Footer({ team: { kind, name }, existingBots, isImporting, onImport }: FooterProps) {
  const visibleBots = existingBots.filter(({ hidden }) => !hidden).length;
  const busyLabel = kind === "package" ? "Setting up…" : "Importing…";
  return (
    <div className="flex flex-wrap items-center justify-end gap-x-6 gap-y-3">
      <p className="min-w-56 flex-1 text-ink-secondary text-sm">
        {unchangedText(visibleBots)}{" "}
        {kind === "backup" ? translate("teamImport.backupCopies") : translate("teamImport.newSection", { name })}
      </p>
      <Button size="large" variant="accent" busy={isImporting} onClick={onImport}>
        {isImporting ? busyLabel : kind === "backup" ? "Import backup" : "Add team"}
      </Button>
    </div>
  );
}

function unchangedText(bots: number): string {
  if (bots === 0) return "Your existing conversations stay unchanged.";
  if (bots === 1) return "Your 1 existing bot and its conversations stay unchanged.";
  return `Your ${bots} existing bots and their conversations stay unchanged.`;
}
