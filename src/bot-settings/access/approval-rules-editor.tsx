import { useState } from "react";
import { ACTION_KINDS, defaultActionPolicy } from "@/lib/approvals/action-policy";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { ActionKind, ApprovalChoice, ApprovalMode, ApprovalRules } from "@/lib/records/approval";
import type { Bot } from "@/lib/records/bot";
import { ErrorLine, SegmentedControl, SettingsCard } from "@/ui";
import { botPath } from "../bot-api";
import { Hint, RowList } from "../section-parts";

type Rule = ApprovalChoice | "default";

const CHOICES: readonly ApprovalChoice[] = ["ask", "allow", "block"];

/** Refines the approval level for each kind of action. Each press is saved at once. */
export function ApprovalRulesEditor({ bot, approvalMode }: { readonly bot: Bot; readonly approvalMode: ApprovalMode }) {
  const [chosen, setChosen] = useState<ApprovalRules>();
  const rules = chosen ?? bot.approvalRules;
  const title = translate("approvalRules.title");
  const saving = useAction({ key: `approval rules ${bot.id}`, title: `${bot.name}: ${title}` });

  function setRule(kind: ActionKind, rule: Rule) {
    const { [kind]: _replaced, ...others } = rules;
    const approvalRules = rule === "default" ? others : { ...others, [kind]: rule };
    setChosen(approvalRules);
    void saving.runNext(async () => {
      try {
        await fetchLocalApi(botPath(bot.id), { method: "PATCH", json: { approvalRules } });
      } catch (error) {
        setChosen((current) => (current === approvalRules ? undefined : current));
        throw error;
      }
    });
  }

  return (
    <SettingsCard title={title} subtitle={translate("approvalRules.subtitle", { name: bot.name })}>
      {/* Each save replaces all rules, so those of a save that began before the section was reopened must arrive first. */}
      <fieldset disabled={saving.isRunning && !chosen}>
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
                  options={ruleOptions(defaultActionPolicy(approvalMode, kind))}
                  value={rules[kind] ?? "default"}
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

function ruleOptions(defaultChoice: ApprovalChoice) {
  const choice = translate(`approvalRules.choice.${defaultChoice}`);
  return [
    {
      value: "default" as const,
      label: translate("approvalRules.default", { choice }),
      title: translate("approvalRules.defaultHint", { choice }),
    },
    ...CHOICES.map((value) => ({
      value,
      label: translate(`approvalRules.choice.${value}`),
      isDanger: value === "block",
    })),
  ];
}
