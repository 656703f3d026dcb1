import { Check, Folder, FolderMinus, FolderPlus, Pencil, UserRound } from "lucide-react";
import { type FormEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { haptic } from "@/lib/phone/haptic";
import type { Bot } from "@/lib/records/bot";
import { useStore } from "@/store";
import { renameTeam, teamMergeQuestion } from "@/store/team-names";
import { addBotsToTeam, deleteTeam, removeBotFromTeam } from "@/store/team-requests";
import { BottomSheet, Button, ErrorLine, ListRow, useQuestion } from "@/ui";
import { PhoneField, SheetTextField } from "./sheet-fields";

export interface PhoneTeamMenuSheetProps {
  readonly team: string;
  readonly onClose: () => void;
}

/** Renames or removes a team. */
export function PhoneTeamMenuSheet({ team, onClose }: PhoneTeamMenuSheetProps) {
  const store = useStore();
  const [isRenaming, setRenaming] = useState(false);
  const saving = useAction({ title: team });
  const [ask, question] = useQuestion();
  async function rename(name: string) {
    const merge = teamMergeQuestion(store, team, name);
    if (!merge || (await ask(merge))) void saving.run(() => renameTeam(store, team, name), onClose);
  }
  return (
    <BottomSheet open title={team} onClose={onClose}>
      {isRenaming ? (
        <TeamNameForm
          initial={team}
          submitLabel={translate("folder.saveName")}
          isSaving={saving.isRunning}
          onSubmit={rename}
        />
      ) : (
        <>
          <ListRow icon={<Pencil />} label={translate("phone.team.rename")} onClick={() => setRenaming(true)} />
          <ListRow
            icon={<FolderMinus />}
            label={translate("phone.team.ungroup")}
            hint={translate("phone.team.ungroupHint")}
            onClick={() => saving.run(() => deleteTeam(store, team), onClose)}
          />
        </>
      )}
      <ErrorLine text={saving.error} />
      {question}
    </BottomSheet>
  );
}

export interface MoveToTeamProps {
  readonly bot: Pick<Bot, "id" | "section">;
  readonly teams: readonly string[];
  readonly onDone: () => void;
}

/** The part of a bot's menu that moves it to another team. */
export function MoveToTeam({ bot: { id: botId, section = "" }, teams, onDone }: MoveToTeamProps) {
  const store = useStore();
  const [isNaming, setNaming] = useState(false);
  const moving = useAction({ title: translate("sidebar.bot.moveToSection") });
  const current = section.trim();

  function moveToTeam(team: string) {
    if (team === current) return onDone();
    haptic();
    void moving.run(() => (team ? addBotsToTeam(store, team, [botId]) : removeBotFromTeam(store, botId)), onDone);
  }
  return (
    <section aria-label={translate("sidebar.bot.moveToSection")}>
      <h3 className="px-3 pt-3 pb-1 font-medium text-ink-secondary text-xs">
        {translate("sidebar.bot.moveToSection")}
      </h3>
      {isNaming ? (
        <TeamNameForm
          initial=""
          submitLabel={translate("phone.team.moveHere")}
          isSaving={moving.isRunning}
          onSubmit={moveToTeam}
        />
      ) : (
        <>
          {["", ...teams].map((team) => (
            <ListRow
              key={team}
              icon={team ? <Folder /> : <UserRound />}
              label={team || translate("phone.team.none")}
              active={team === current}
              onClick={() => moveToTeam(team)}
            >
              {team === current && <Check className="text-accent-text" />}
            </ListRow>
          ))}
          <ListRow icon={<FolderPlus />} label={translate("phone.team.newEllipsis")} onClick={() => setNaming(true)} />
        </>
      )}
      <ErrorLine text={moving.error} />
    </section>
  );
}

interface TeamNameFormProps {
  readonly initial: string;
  readonly submitLabel: string;
  readonly isSaving: boolean;
  readonly onSubmit: (name: string) => void;
}

function TeamNameForm({ initial, submitLabel, isSaving, onSubmit }: TeamNameFormProps) {
  const [typed, setTyped] = useState(initial);
  const name = typed.trim();
  const isChanged = name !== "" && name !== initial;
  function submit(event: FormEvent) {
    event.preventDefault();
    if (isChanged) onSubmit(name);
  }
  return (
    <form className="flex flex-col gap-3 px-3 pb-3" onSubmit={submit}>
      <PhoneField label={translate("team.name")}>
        <SheetTextField
          label={translate("team.name")}
          placeholder={initial || translate("phone.team.namePlaceholder")}
          value={typed}
          onChange={setTyped}
        />
      </PhoneField>
      <Button type="submit" size="large" variant="accent" busy={isSaving} disabled={!isChanged}>
        {submitLabel}
      </Button>
    </form>
  );
}
