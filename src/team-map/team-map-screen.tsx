import { Suspense, useCallback, useMemo, useState } from "react";
import { teamLabel } from "@/lib/bots/team";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { useAppStore, useStore } from "@/store";
import { addBotsToTeam, deleteTeam, removeBotFromTeam } from "@/store/team-requests";
import { useDerived } from "@/store/use-derived";
import { Banner, useQuestion } from "@/ui";
import { TeamMapCanvas } from "./canvas/team-map-canvas";
import type { TeamMenuProps } from "./canvas/team-menu";
import type { ComputerDrop, TeamComputer } from "./computers/team-computer";
import { TeamComputersPanel } from "./computers/team-computers-panel";
import { HandoffList } from "./handoff-list";
import { type BotEdge, teamMapEdges } from "./model/bot-edges";
import { teamSections } from "./model/team-section";
import { type OpenTeamDialog, TeamDialogs } from "./team-dialogs";
import { TeamMapHeader } from "./team-map-header";
import { useTeamMapData } from "./use-team-map-data";

/** The map of all teams. A remote client can only look at it and arrange it. */
export function TeamMapScreen() {
  const store = useStore();
  const canManage = !isRemoteClient();
  const bots = useAppStore((state) => state.bots.filter(({ hidden }) => !hidden));
  const sections = useDerived(teamSections);
  const selectedBotId = useAppStore(({ settingsOpen, selectedId }) => (settingsOpen ? selectedId : undefined));
  const { data, error: loadError, clearError: clearLoadError } = useTeamMapData();
  const edges = useMemo(() => teamMapEdges(bots, data), [bots, data]);
  const connectedBotIds = useMemo(() => botsConnectedTo(selectedBotId, edges), [selectedBotId, edges]);
  const changing = useAction({ title: translate("sidebar.nav.teamMap") });
  const [dialog, setDialog] = useState<OpenTeamDialog>();
  const manageTeam = useCallback<TeamMenuProps["onChoose"]>((kind, section) => setDialog({ kind, section }), []);
  const [ask, question] = useQuestion();
  const [isComputersOpen, setComputersOpen] = useState(false);
  const openComputers = useCallback(() => setComputersOpen(true), []);
  const [computers, setComputers] = useState<readonly TeamComputer[]>([]);
  const teamComputers = useMemo(() => new Map(computers.map((computer) => [computer.section, computer])), [computers]);
  const [computerDrop, setComputerDrop] = useState<ComputerDrop>();

  /** Returns whether the request succeeded. */
  async function runChange(request: () => Promise<void>): Promise<boolean> {
    let isDone = false;
    await changing.runNext(async () => {
      await request();
      isDone = true;
    });
    return isDone;
  }
  async function moveBot({ id, name }: Bot, team: string): Promise<boolean> {
    const isConfirmed = await ask({
      title: `Move ${name || "bot"} to ${teamLabel(team)}?`,
      body: "This changes the bot's home team and shared instructions, not just its position. Its conversations and model stay with it. To arrange visually, drag within the same team.",
      confirmLabel: "Move bot",
    });
    return isConfirmed && runChange(() => (team ? addBotsToTeam(store, team, [id]) : removeBotFromTeam(store, id)));
  }

  const error = changing.error || loadError;
  return (
    <main className="flex min-w-0 flex-1 flex-col">
      <TeamMapHeader
        botCount={bots.length}
        onCreateTeam={canManage ? () => setDialog({ kind: "create" }) : undefined}
      />
      {error && (
        <div className="flex-none px-4 py-2">
          <Banner
            onClose={() => {
              changing.clearError();
              clearLoadError();
            }}
          >
            {error}
          </Banner>
        </div>
      )}
      <div className="relative flex min-h-0 flex-1">
        <TeamMapCanvas
          sections={sections}
          canManage={canManage}
          teamComputers={teamComputers}
          connectedBotIds={connectedBotIds}
          onMove={moveBot}
          onManage={manageTeam}
          onComputerDrop={(id, section) => {
            openComputers();
            setComputerDrop({ id, section });
          }}
          onOpenComputers={openComputers}
        />
        {canManage && (
          <TeamComputersPanel
            open={isComputersOpen}
            drop={computerDrop}
            sections={sections}
            onClose={() => setComputersOpen(false)}
            onDropHandled={() => setComputerDrop(undefined)}
            onChange={(loaded) => setComputers((known) => reuseUnchanged(known, loaded))}
          />
        )}
      </div>
      {edges.length > 0 && <HandoffList edges={edges} bots={bots} />}
      {question}
      <Suspense>
        {dialog && (
          <TeamDialogs
            dialog={dialog}
            onClose={() => setDialog(undefined)}
            onDelete={(team) => void runChange(() => deleteTeam(store, team))}
          />
        )}
      </Suspense>
    </main>
  );
}

/** The bots that work with the selected one. */
function botsConnectedTo(botId: string | undefined, edges: readonly BotEdge[]): ReadonlySet<string> {
  const pairs = edges.map(({ sourceBotId, targetBotId }) => [sourceBotId, targetBotId]);
  return new Set(
    pairs.filter((ids) => botId && ids.includes(botId)).flatMap((ids) => ids.filter((id) => id !== botId)),
  );
}
