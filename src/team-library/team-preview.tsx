import { Check, X } from "lucide-react";
import { type ReactNode, useState } from "react";
import { translate, translateCount } from "@/lib/language/translate";
import { uniqueName } from "@/lib/names/unique-name";
import type { Bot } from "@/lib/records/bot";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { BotAvatar } from "@/mascot";
import { botExpression } from "@/mascot/bot-expression";
import { useAppStore } from "@/store";
import { Button, CardGrid, CardItem, ErrorLine, IconButton, ToolPage } from "@/ui";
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

export function TeamPreview({ team, error, isImporting, onImport, onBack, onClose }: TeamPreviewProps) {
  const hasCloudRooms = useCloudRoomsEnabled();
  const existingBots = useExistingBots(isImporting);
  const skills = team.kind === "package" ? team.skills : [];
  const description = team.kind === "backup" ? translate("recipes.backupContents") : team.description;
  return (
    <ToolPage
      isInLayer
      title={team.name}
      description={summaryOf(team)}
      backLabel={translate("recipes.back")}
      isBackDisabled={isImporting}
      onBack={onBack}
      actions={<IconButton icon={<X />} label={translate("recipes.close")} disabled={isImporting} onClick={onClose} />}
      footer={
        <>
          <Footer team={team} existingBots={existingBots} isImporting={isImporting} onImport={onImport} />
          <ErrorLine text={error} />
        </>
      }
    >
      {description && <p className="wrap-anywhere max-w-prose text-ink-secondary">{description}</p>}
      {team.kind === "backup" && team.warnings.length > 0 && (
        <Box title={translate("recipes.backupNotes")}>
          {team.warnings.map((warning, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and warnings can repeat
            <p key={index}>{warning}</p>
          ))}
        </Box>
      )}
      {team.kind !== "team" && <Counts team={team} hasCloudRooms={hasCloudRooms} />}
      {skills.length > 0 && (
        <Box title={translate("recipes.skills")}>
          <p>{skills.join(", ")}</p>
          <p>{translate("recipes.skillsHint")}</p>
        </Box>
      )}
      <Members members={team.members} existingBots={existingBots} />
      <p className="flex gap-2.5 text-ink-secondary">
        <Check className="mt-0.5 text-success" />
        <span className="max-w-prose">{importNote(team, hasCloudRooms)}</span>
      </p>
    </ToolPage>
  );
}

function summaryOf(team: TeamFileSummary): string {
  const { length } = team.members;
  switch (team.kind) {
    case "backup":
      return [
        translateCount("recipes.bots", length),
        translateCount("recipes.conversations", team.conversations),
        translate("recipes.backup"),
      ].join(" · ");
    case "package":
      return `${translateCount("recipes.bots", length)} · ${translate("recipes.recipe")}`;
    case "team":
      return translate("recipes.ready", { count: length });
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
    translateCount(hasCloudRooms ? "recipes.rooms" : "recipes.groupChats", rooms),
    translateCount("recipes.playbooks", playbooks),
    translateCount("recipes.pausedRoutines", routines),
    ...(kind === "package" ? [translateCount("recipes.connections", apps.length)] : []),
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
      <h2 className="mb-2 font-medium">{translate("recipes.members")}</h2>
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
                  {newName !== name && (
                    <p className="truncate text-ink-secondary text-sm">{translate("recipes.newCopy", { name })}</p>
                  )}
                  <p className="truncate text-ink-secondary">{title || translate("starterBots.assistant.title")}</p>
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
      return [
        translate("recipes.backupLeftOut"),
        ...(team.archivedBots > 0 ? [translate("recipes.backupArchived", { count: team.archivedBots })] : []),
      ].join(" ");
    case "package":
      return hasCloudRooms && team.rooms > 0 ? translate("recipes.withRooms") : translate("recipes.withGroupChats");
    case "team":
      return translate("recipes.onlyRoles");
  }
}

interface FooterProps extends Pick<TeamPreviewProps, "team" | "isImporting" | "onImport"> {
  readonly existingBots: readonly Bot[];
}

function Footer({ team: { kind, name }, existingBots, isImporting, onImport }: FooterProps) {
  const visibleBots = existingBots.filter(({ hidden }) => !hidden).length;
  const busyLabel = translate(kind === "package" ? "recipes.settingUp" : "recipes.importing");
  return (
    <div className="flex flex-wrap items-center justify-end gap-x-6 gap-y-3">
      <p className="min-w-56 flex-1 text-ink-secondary text-sm">
        {unchangedText(visibleBots)}{" "}
        {kind === "backup" ? translate("teamImport.backupCopies") : translate("teamImport.newSection", { name })}
      </p>
      <Button size="large" variant="accent" busy={isImporting} onClick={onImport}>
        {isImporting ? busyLabel : translate(kind === "backup" ? "recipes.importBackup" : "recipes.addTeam")}
      </Button>
    </div>
  );
}

function unchangedText(bots: number): string {
  return bots === 0 ? translate("recipes.unchangedNone") : translateCount("recipes.unchanged", bots);
}
