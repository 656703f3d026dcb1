import { useState } from "react";
import { ACTION_KINDS, defaultActionPolicy } from "@/lib/approvals/action-policy";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { ActionKind, ApprovalChoice, ApprovalMode } from "@/lib/records/approval";
import type { Bot } from "@/lib/records/bot";
import { useDispatch } from "@/store";
import { ErrorLine, SegmentedControl, SettingsCard } from "@/ui";
import { botPath } from "../bot-api";
import { Hint, RowList } from "../section-parts";

type Rule = ApprovalChoice | "default";

type Chosen = Readonly<Partial<Record<ActionKind, Rule>>>;

const CHOICES: readonly ApprovalChoice[] = ["ask", "allow", "block"];

/** Refines the approval level for each kind of action. Each choice is saved at once. */
export function ApprovalRulesEditor({ bot, approvalMode }: { readonly bot: Bot; readonly approvalMode: ApprovalMode }) {
  const dispatch = useDispatch();
  /** The choices that are not saved yet. */
  const [chosen, setChosen] = useState<Chosen>({});
  const title = translate("approvalRules.title");
  const saving = useAction({ key: `approval rules ${bot.id}`, title: `${bot.name}: ${title}` });

  function setRule(kind: ActionKind, rule: Rule) {
    const approvalRuleChanges: Chosen = { ...chosen, [kind]: rule };
    setChosen(approvalRuleChanges);
    void saving.runNext(async () => {
      try {
        const json = { approvalRuleChanges };
        const saved = await fetchLocalApi<{ readonly bot: Bot }>(botPath(bot.id), { method: "PATCH", json });
        dispatch({ type: "botPatched", bot: saved.bot });
      } finally {
        setChosen((current) => omitSavedChoices(current, approvalRuleChanges));
      }
    });
  }

  return (
    <SettingsCard title={title} subtitle={translate("approvalRules.subtitle", { name: bot.name })}>
      {/* Disabled while choices from an earlier visit are being saved: a new save would replace those still queued. */}
      <fieldset disabled={saving.isRunning && Object.keys(chosen).length === 0}>
        <RowList>
          {ACTION_KINDS.map((kind) => {
            const label = translate(`approvalRules.kind.${kind}`);
            return (
              <li key={kind} className="grid grid-cols-1 justify-items-start gap-2">
                <div className="flex flex-wrap items-baseline gap-x-2">
                  <span className="font-medium">{label}</span>
                  <Hint>{translate(`approvalRules.kind.${kind}.detail`)}</Hint>
                </div>
                <SegmentedControl
                  label={label}
                  options={ruleOptions(approvalMode, kind)}
                  value={chosen[kind] ?? bot.approvalRules[kind] ?? "default"}
                  onChange={(rule) => setRule(kind, rule)}
                />
              </li>
            );
          })}
        </RowList>
      </fieldset>
      <ErrorLine text={saving.error} />
    </SettingsCard>
  );
}

/** Removes the choices that were just saved. Those that the user has changed during the save stay. */
function omitSavedChoices(chosen: Chosen, sent: Chosen): Chosen {
  return Object.fromEntries(
    ACTION_KINDS.flatMap((kind) => (chosen[kind] === sent[kind] ? [] : [[kind, chosen[kind]]])),
  );
}

function ruleOptions(approvalMode: ApprovalMode, kind: ActionKind) {
  // By default, the bot uses This PC and changes its own setup without asking, whatever the approval level.
  const isLevelIgnored = kind === "computer" || kind === "self";
  const defaultChoice = isLevelIgnored ? "allow" : defaultActionPolicy(approvalMode, kind);
  const choice = translate(`approvalRules.choice.${defaultChoice}`);
  return [
    {
      value: "default" as const,
      label: translate("approvalRules.default", { choice }),
      ...(!isLevelIgnored && { title: translate("approvalRules.defaultHint", { choice }) }),
    },
    ...CHOICES.map((value) => ({
      value,
      label: translate(`approvalRules.choice.${value}`),
      isDanger: value === "block",
    })),
  ];
}
