import { type FormEvent, useId, useState } from "react";
import { z } from "zod";
import { teamLabel } from "@/lib/bots/team";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import { useAppStore, useStore } from "@/store";
import { createTeam, renameTeam, teamMergeQuestion } from "@/store/team-names";
import { addBotsToTeam, TEAM_NAME_LENGTH } from "@/store/team-requests";
import { BotChecklist, Button, Dialog, ErrorLine, TextField, useQuestion } from "@/ui";

const typedName = z.string();

export interface TeamDialogProps {
  /** "add" moves bots into the team; an empty team name removes them from their teams. */
  readonly mode: { readonly kind: "create" } | { readonly kind: "add" | "rename"; readonly team: string };
  readonly onClose: () => void;
}

/** Creates a team, renames one, or adds bots to one. */
export function TeamDialog({ mode, onClose }: TeamDialogProps) {
  const store = useStore();
  const team = mode.kind === "create" ? "" : mode.team;
  const bots = useAppStore((state) => state.bots.filter((bot) => canJoin(bot, mode)));
  const typed = useKeptInput(`${mode.kind} team ${team}`, team, typedName);
  const name = typed.value;
  const [pickedIds, setPickedIds] = useState<ReadonlySet<string>>(new Set());
  const { run, isRunning: isSaving, error } = useAction({ title: titleOf(mode) });
  const [ask, question] = useQuestion();
  const formId = useId();
  const isReady = mode.kind === "add" ? pickedIds.size > 0 : name.trim() !== "";

  async function submit(event: FormEvent) {
    event.preventDefault();
    if (!isReady) return;
    const merge = mode.kind === "rename" && teamMergeQuestion(store, team, name.trim());
    if (!merge || (await ask(merge))) void run(saveTeam, onClose);
  }
  async function saveTeam() {
    if (mode.kind === "create") await createTeam(store, name.trim(), [...pickedIds]);
    else if (mode.kind === "rename") await renameTeam(store, team, name.trim());
    else if (team !== "") await addBotsToTeam(store, team, [...pickedIds]);
    else for (const botId of pickedIds) store.dispatch({ type: "updateBot", botId, patch: { section: null } });
    typed.discard();
  }
  function cancel() {
    typed.discard();
    onClose();
  }

  return (
    <Dialog
      title={titleOf(mode)}
      closeLabel={translate("team.closeDialog")}
      onClose={() => !isSaving && onClose()}
      footer={
        <>
          <Button size="large" disabled={isSaving} onClick={cancel}>
            {translate("common.cancel")}
          </Button>
          <Button type="submit" form={formId} size="large" variant="accent" busy={isSaving} disabled={!isReady}>
            {isSaving ? translate("team.saving") : submitLabel(mode, pickedIds.size)}
          </Button>
        </>
      }
    >
      <form id={formId} className="flex flex-col gap-3" onSubmit={submit}>
        {mode.kind !== "add" && (
          <TextField
            label={translate("team.name")}
            placeholder={translate("team.name")}
            autoFocus
            maxLength={TEAM_NAME_LENGTH}
            value={name}
            readOnly={isSaving}
            onChange={({ target }) => typed.change(target.value)}
          />
        )}
        {mode.kind !== "rename" && (
          <>
            <p className="text-ink-secondary">
              {translate(mode.kind === "create" ? "team.createIntro" : "team.moveIntro")}{" "}
              {translate("team.moveWarning")}
            </p>
            <fieldset>
              <legend className="mb-1 font-medium">{translate("team.existingBots")}</legend>
              <BotChecklist
                bots={bots}
                pickedIds={pickedIds}
                onChange={setPickedIds}
                emptyHint={translate("team.noBots")}
                disabled={isSaving}
              />
            </fieldset>
          </>
        )}
        <ErrorLine text={error} />
      </form>
      {question}
    </Dialog>
  );
}

type Mode = TeamDialogProps["mode"];

function canJoin({ hidden, section = "" }: Bot, mode: Mode): boolean {
  return !hidden && (mode.kind !== "add" || section.trim() !== mode.team);
}

function titleOf(mode: Mode): string {
  if (mode.kind === "create") return translate("team.create");
  if (mode.kind === "rename") return translate("rename.named", { name: mode.team });
  return translate("team.moveTo", { name: teamLabel(mode.team) });
}

function submitLabel({ kind }: Mode, count: number): string {
  if (kind === "create") return translate("team.create");
  if (kind === "rename") return translate("folder.saveName");
  if (count === 0) return translate("team.moveSelected");
  return count === 1 ? translate("team.moveOne") : translate("team.moveMany", { count });
}
