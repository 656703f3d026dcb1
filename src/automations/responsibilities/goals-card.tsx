import { Target, Trash2 } from "lucide-react";
import { type FormEvent, useRef, useState } from "react";
import { z } from "zod";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { continueSentence, translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Routine } from "@/lib/records/routine";
import { type CheckInChannel, isCheckInFor } from "@/lib/routines/check-ins";
import { scheduleLabel } from "@/lib/routines/schedule-label";
import { startsWithWeekday } from "@/lib/schedules/weekday-names";
import { Button, Card, Chip, ErrorLine, IconButton, SegmentedControl, SelectField, TextField, useQuestion } from "@/ui";
import { type CheckInChoice, GOAL_SUGGESTIONS } from "./goal-suggestions";
import { OverviewRow } from "./overview-rows";
import { routineStatusText } from "./routine-status-text";
import { useGoals } from "./use-goals";

const MAX_GOAL_LENGTH = 200;

export interface GoalsCardProps {
  readonly bot: Bot;
  /** The bot's routines, which include the goals' check-ins. */
  readonly routines: readonly Routine[];
}

export function GoalsCard({ bot, routines }: GoalsCardProps) {
  const { goals, isAdding, removing, error, add, remove } = useGoals(bot, routines);
  const textField = useRef<HTMLInputElement>(null);
  const text = useKeptInput(`goal of ${bot.id}`, "", z.string());
  const isBusy = isAdding || removing !== undefined;
  const [checkIn, setCheckIn] = useState<CheckInChoice>("daily");
  const [channel, setChannel] = useState<CheckInChannel>("app");
  const [ask, question] = useQuestion();

  function submit(event: FormEvent) {
    event.preventDefault();
    const goal = text.value;
    // The user may have typed the next goal meanwhile.
    add(goal, checkIn, channel, () => text.change((typed) => (typed === goal ? undefined : typed)));
  }
  /** Asks first if this also deletes a check-in, because the user may have changed that routine. */
  async function removeGoal(goal: string, routine: Routine | undefined) {
    const isConfirmed =
      !routine ||
      (await ask({
        title: translate("routines.event.deleteTitle", { name: routine.name }),
        body: translate("routines.event.deleteBody"),
        confirmLabel: translate("routines.event.delete"),
        tone: "danger",
      }));
    if (isConfirmed) remove(goal, routine);
  }

  return (
    <Card
      icon={<Target />}
      title={translate("responsibilities.goals.title")}
      hint={translate("responsibilities.goals.hint", { name: bot.name })}
    >
      <ul>
        {goals.map((goal) => {
          const routine = routines.find((candidate) => isCheckInFor(candidate, goal));
          return (
            <OverviewRow
              key={goal}
              title={goal}
              detail={checkInText(routine)}
              trailing={
                <IconButton
                  icon={<Trash2 />}
                  label={translate("responsibilities.goals.removeAria", { goal })}
                  hint={translate("responsibilities.goals.remove")}
                  busy={removing === goal}
                  disabled={isBusy}
                  onClick={() => void removeGoal(goal, routine)}
                />
              }
            />
          );
        })}
      </ul>
      {goals.length === 0 && text.value === "" && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset is meant for form fields
        <div role="group" aria-label={translate("responsibilities.goals.suggested")} className="flex flex-wrap gap-1.5">
          {GOAL_SUGGESTIONS.map((suggestion) => (
            <Chip
              key={suggestion.label}
              outlined
              onClick={() => {
                text.change(suggestion.goal);
                setCheckIn(suggestion.checkIn);
                textField.current?.focus(); // The clicked suggestion is unmounted, which would lose the focus.
              }}
            >
              {translate(suggestion.label)}
            </Chip>
          ))}
        </div>
      )}
      <form className="mt-3 flex flex-col gap-2.5 border-t pt-3.5" onSubmit={submit}>
        <TextField
          ref={textField}
          label={translate("responsibilities.goals.newAria")}
          placeholder={translate("responsibilities.goals.placeholder")}
          maxLength={MAX_GOAL_LENGTH}
          value={text.value}
          onChange={({ target }) => text.change(target.value)}
        />
        <div className="flex flex-wrap items-center gap-2">
          <SegmentedControl
            label={translate("responsibilities.checkIn.aria")}
            value={checkIn}
            onChange={setCheckIn}
            options={[
              { value: "daily", label: translate("responsibilities.checkIn.daily") },
              { value: "weekly", label: translate("responsibilities.checkIn.weekly") },
              { value: "none", label: translate("responsibilities.checkIn.none") },
            ]}
          />
          {checkIn !== "none" && (
            <SelectField
              label={translate("responsibilities.via.aria")}
              value={channel}
              onChange={({ target }) => setChannel(target.value as CheckInChannel)}
            >
              <option value="app">{translate("responsibilities.via.app")}</option>
              <option value="text">{translate("responsibilities.via.text")}</option>
              <option value="slack">{translate("responsibilities.via.slack")}</option>
            </SelectField>
          )}
          <Button
            type="submit"
            variant="accent"
            size="large"
            className="ml-auto"
            busy={isAdding}
            disabled={text.value.trim() === "" || isBusy}
          >
            {translate("common.add")}
          </Button>
        </div>
        <ErrorLine text={error} />
      </form>
      {question}
    </Card>
  );
}

function checkInText(routine: Routine | undefined): string {
  if (!routine) return translate("responsibilities.goals.noCheckIn");
  const label = scheduleLabel(routine.schedule);
  const schedule = startsWithWeekday(label) ? label : continueSentence(label);
  const text = translate("responsibilities.goals.checksIn", { schedule });
  return [text, routineStatusText(routine)].filter(Boolean).join(" · ");
}
