import { Trash2 } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { LearnedSkill } from "@/lib/records/skill";
import { useAppStore } from "@/store";
import { ErrorLine, IconButton, ModalShell, SettingsCard, Switch } from "@/ui";
import { botPath, reloadErrorOf, useBotResource } from "../bot-api";
import { Hint, RowList, Unloaded } from "../section-parts";
import { useKeyedActions } from "../use-keyed-actions";
import { SkillReviewDialog, SkillViewerDialog } from "./skill-dialogs";
import { SkillSummary } from "./skill-summary";

interface SkillList {
  readonly skills?: readonly LearnedSkill[];
  /** Proposed skills that wait for a decision in a chat. */
  readonly staged?: readonly unknown[];
}

type OpenDialog =
  | { readonly kind: "review" | "view"; readonly skill: LearnedSkill; readonly text: string }
  | { readonly kind: "remove"; readonly skill: LearnedSkill };

/** The skills that a bot has. One is switched on only from the dialog that shows its full text. */
export function LearnedSkillsSection({ botId }: { readonly botId: string }) {
  const canAuthor = useAppStore(({ config }) => config?.features.skillAuthoring !== false);
  const list = useBotResource<SkillList>(botId, "skills", { fallbackError: "Could not load learned skills." });
  const { run, isRunning, error } = useKeyedActions();
  const [dialog, setDialog] = useState<OpenDialog>();
  const closeDialog = () => setDialog(undefined);
  const { skills = [], staged = [] } = list.data ?? {};

  const pathOf = ({ name }: LearnedSkill) => botPath(botId, `skills/${encodeURIComponent(name)}`);
  const readText = async (skill: LearnedSkill) => (await fetchLocalApi<{ text?: string }>(pathOf(skill))).text ?? "";

  async function setEnabled(skill: LearnedSkill, enabled: boolean) {
    await fetchLocalApi(pathOf(skill), { method: "PATCH", json: { enabled } });
    if (enabled) closeDialog();
    await list.reload();
  }
  async function review(skill: LearnedSkill) {
    const text = await readText(skill);
    if (!text) throw new Error("The skill contents are unavailable; remove and import or learn it again.");
    setDialog({ kind: "review", skill, text });
  }
  function toggle(skill: LearnedSkill) {
    void run(
      skill.name,
      () => (skill.enabled ? setEnabled(skill, false) : review(skill)),
      "Could not update this skill.",
    );
  }
  function view(skill: LearnedSkill) {
    const open = async () => setDialog({ kind: "view", skill, text: await readText(skill) });
    void run(`view:${skill.name}`, open, "Could not load this skill.");
  }
  function remove(skill: LearnedSkill) {
    closeDialog();
    void run(
      skill.name,
      () => fetchLocalApi(pathOf(skill), { method: "DELETE" }).then(list.reload),
      "Could not remove this skill.",
    );
  }

  return (
    <SettingsCard
      title="Learned skills"
      subtitle={translate(canAuthor ? "skills.learned.hintOn" : "skills.learned.hintOff")}
    >
      <Unloaded resource={list}>Loading…</Unloaded>
      {list.data && skills.length === 0 && <Hint>No installed skills yet.</Hint>}
      <RowList>
        {skills.map((skill) => {
          const { name, description, enabled, source, warnings } = skill;
          return (
            <li key={name}>
              <div className="flex items-start gap-2">
                <SkillSummary
                  name={name}
                  description={description}
                  note="Used when the bot decides it's relevant"
                  onClick={() => view(skill)}
                />
                <div className="-mt-1 -mr-1.5 flex items-center gap-2">
                  <Switch
                    aria-label={`${enabled ? "Disable" : "Enable"} ${name}`}
                    checked={enabled}
                    busy={isRunning(name)}
                    onClick={() => toggle(skill)}
                  />
                  <IconButton
                    icon={<Trash2 />}
                    label={`Remove ${name}`}
                    hint="Remove skill"
                    disabled={isRunning(name)}
                    onClick={() => setDialog({ kind: "remove", skill })}
                  />
                </div>
              </div>
              <p title={source} className="truncate text-ink-secondary text-xs">
                Source: {source}
              </p>
              {warnings.length > 0 && <p className="text-sm text-warning">{warnings.join(" · ")}</p>}
            </li>
          );
        })}
      </RowList>
      {staged.length > 0 && (
        <Hint className="mt-3">
          {staged.length} {staged.length === 1 ? "proposal is" : "proposals are"} waiting for a decision in chat.
        </Hint>
      )}
      {dialog?.kind !== "review" && <ErrorLine text={error || reloadErrorOf(list)} />}
      {dialog?.kind === "view" && <SkillViewerDialog skill={dialog.skill} text={dialog.text} onClose={closeDialog} />}
      {dialog?.kind === "review" && (
        <SkillReviewDialog
          skill={dialog.skill}
          text={dialog.text}
          error={error}
          isBusy={isRunning(dialog.skill.name)}
          onClose={closeDialog}
          onEnable={() => run(dialog.skill.name, () => setEnabled(dialog.skill, true), "Could not enable this skill.")}
        />
      )}
      {dialog?.kind === "remove" && (
        <ModalShell
          open
          title={`Remove the learned skill “${dialog.skill.name}”?`}
          body="This bot will no longer use it."
          confirmLabel="Remove skill"
          onCancel={closeDialog}
          onConfirm={() => remove(dialog.skill)}
        />
      )}
    </SettingsCard>
  );
}
