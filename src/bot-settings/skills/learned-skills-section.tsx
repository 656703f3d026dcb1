import { Trash2 } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi, type LocalRequest } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { LearnedSkill } from "@/lib/records/skill";
import { skillAuthoringEnabled } from "@/lib/settings/skill-authoring";
import { useAppStore } from "@/store";
import { ErrorLine, IconButton, LoadedView, ModalShell, SettingsCard, Switch } from "@/ui";
import { botPath, useBotResource } from "../bot-api";
import { Hint, RowList } from "../section-parts";
import { SkillReviewDialog, SkillViewerDialog } from "./skill-dialogs";
import { SkillSummary } from "./skill-summary";

interface SkillList {
  readonly skills?: readonly LearnedSkill[];
  /** Proposed skills that wait for a decision in a chat. */
  readonly staged?: readonly unknown[];
}

/** The skills that a bot has learned. A skill can be enabled only in the dialog that shows its full text. */
export function LearnedSkillsSection({ botId }: { readonly botId: string }) {
  const canAuthor = useAppStore(({ config }) => skillAuthoringEnabled(config));
  const list = useBotResource<SkillList>(botId, "skills", { fallbackError: "Could not load learned skills." });
  return (
    <SettingsCard
      title="Learned skills"
      subtitle={translate(canAuthor ? "skills.learned.hintOn" : "skills.learned.hintOff")}
    >
      <LoadedView of={list} loading="Loading…">
        {({ skills = [], staged = [] }) => (
          <>
            {skills.length === 0 && <Hint>No installed skills yet.</Hint>}
            <RowList>
              {skills.map((skill) => (
                <SkillRow key={skill.name} botId={botId} skill={skill} onChanged={list.reload} />
              ))}
            </RowList>
            {staged.length > 0 && (
              <Hint className="mt-3">
                {staged.length} {staged.length === 1 ? "proposal is" : "proposals are"} waiting for a decision in chat.
              </Hint>
            )}
          </>
        )}
      </LoadedView>
    </SettingsCard>
  );
}

type OpenDialog = { readonly kind: "review" | "view"; readonly text: string } | { readonly kind: "remove" };

interface SkillRowProps {
  readonly botId: string;
  readonly skill: LearnedSkill;
  readonly onChanged: () => Promise<void>;
}

function SkillRow({ botId, skill, onChanged }: SkillRowProps) {
  const { name, description, enabled, source, warnings } = skill;
  const path = botPath(botId, `skills/${encodeURIComponent(name)}`);
  const change = useAction({ key: path, title: `Skill ${name}`, fallbackError: "Could not update this skill." });
  const reading = useAction<string>({ isQuiet: true, fallbackError: "Could not load this skill." });
  const [dialog, setDialog] = useState<OpenDialog>();
  const closeDialog = () => setDialog(undefined);

  async function readText(): Promise<string> {
    return (await fetchLocalApi<{ text?: string }>(path)).text ?? "";
  }
  async function readForReview(): Promise<string> {
    const text = await readText();
    if (!text) throw new Error("The skill contents are unavailable; remove and import or learn it again.");
    return text;
  }
  const requestChange = (options: LocalRequest) => () => fetchLocalApi(path, options).finally(onChanged);
  const setEnabled = (next: boolean) =>
    change.run(requestChange({ method: "PATCH", json: { enabled: next } }), next ? closeDialog : undefined);
  function toggleSkill() {
    if (enabled) void setEnabled(false);
    else void reading.run(readForReview, (text) => setDialog({ kind: "review", text }));
  }
  function deleteSkill() {
    closeDialog();
    void change.run(requestChange({ method: "DELETE" }));
  }

  return (
    <li>
      <div className="flex items-start gap-2">
        <SkillSummary
          name={name}
          description={description}
          note="Used when the bot decides it's relevant"
          onClick={() => reading.run(readText, (text) => setDialog({ kind: "view", text }))}
        />
        <div className="-mt-1 -mr-1.5 flex items-center gap-2">
          <Switch
            aria-label={`${enabled ? "Disable" : "Enable"} ${name}`}
            checked={enabled}
            busy={change.isRunning}
            onClick={toggleSkill}
          />
          <IconButton
            icon={<Trash2 />}
            label={`Remove ${name}`}
            hint="Remove skill"
            disabled={change.isRunning}
            onClick={() => setDialog({ kind: "remove" })}
          />
        </div>
      </div>
      <p title={source} className="truncate text-ink-secondary text-xs">
        Source: {source}
      </p>
      {warnings.length > 0 && <p className="text-sm text-warning">{warnings.join(" · ")}</p>}
      {dialog?.kind !== "review" && <ErrorLine text={change.error || reading.error} />}
      {dialog?.kind === "view" && <SkillViewerDialog skill={skill} text={dialog.text} onClose={closeDialog} />}
      {dialog?.kind === "review" && (
        <SkillReviewDialog
          skill={skill}
          text={dialog.text}
          error={change.error}
          isBusy={change.isRunning}
          onClose={closeDialog}
          onEnable={() => setEnabled(true)}
        />
      )}
      {dialog?.kind === "remove" && (
        <ModalShell
          open
          title={`Remove the learned skill “${name}”?`}
          body="This bot will no longer use it."
          confirmLabel="Remove skill"
          onCancel={closeDialog}
          onConfirm={deleteSkill}
        />
      )}
    </li>
  );
}
