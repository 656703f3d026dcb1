import { translate } from "@/lib/language/translate";
import { SNAP_MINUTES } from "@/lib/schedules/dates";
import { durationLabel } from "@/lib/schedules/describe";
import { formatClockTime } from "@/lib/time/clock-time";
import { Field, SelectField, TextField } from "@/ui";
import { type CronResult, cronEditorState, isCronChoice } from "./cron-form";
import { CronScheduleEditor } from "./cron-schedule-editor";
import { DayToggles } from "./day-toggles";
import { type EditorForm, eventTime, eventTimeOf } from "./editor-form";
import type { RoutineEditorSeed } from "./editor-seed";
import { IntervalFields } from "./interval-fields";
import { isPlainChoice, type RepeatChoice, repeatChoices, repeatLabel } from "./repeat";

/** The selectable durations in minutes, from 5 minutes to 4 hours. */
const CALL_DURATIONS = Array.from({ length: 48 }, (_, index) => (index + 1) * 5);

export interface ScheduleFieldsProps {
  readonly form: EditorForm;
  readonly seed: RoutineEditorSeed;
  readonly cron: CronResult | undefined;
  /** Whether the runs work in the cloud, so that the user's own computer may be off. */
  readonly isInCloud: boolean;
  readonly onChange: (patch: Partial<EditorForm>) => void;
}

export function ScheduleFields({ form, seed, cron, isInCloud, onChange }: ScheduleFieldsProps) {
  const { kind, repeat, cron: cronForm } = form;
  const at = eventTime(form, seed);

  function chooseRepeat(choice: RepeatChoice) {
    // When the user switches from monthly or yearly to a cron expression, start with the expression of that schedule.
    const continued = choice === "cron" && cron?.schedule ? { expression: cron.schedule.expression } : undefined;
    // The date and time that the user has entered also apply to a monthly or yearly schedule.
    const entered =
      isPlainChoice(repeat) && at !== eventTimeOf(seed) && !Number.isNaN(at) && cronEditorState(undefined, at);
    const changed = isCronChoice(choice) && { isCronChanged: true, cron: { ...cronForm, ...entered, ...continued } };
    onChange({ repeat: choice, ...changed });
  }

  return (
    <div className="flex flex-col gap-3">
      {isPlainChoice(repeat) && <TimeRow form={form} at={at} onChange={onChange} />}
      <Field label={translate("routines.repeat")}>
        {(id) => (
          <SelectField id={id} value={repeat} onChange={({ target }) => chooseRepeat(target.value as RepeatChoice)}>
            {repeatChoices(kind).map((choice) => (
              <option key={choice} value={choice}>
                {repeatLabel(choice, at)}
              </option>
            ))}
          </SelectField>
        )}
      </Field>
      {repeat === "custom" && (
        <DayToggles
          label={translate("routines.repeat.custom")}
          letters={1}
          keepsOne
          selected={form.weekdays}
          onChange={(weekdays) => onChange({ weekdays })}
        />
      )}
      {repeat === "interval" && (
        <IntervalFields value={form.interval} onChange={(interval) => onChange({ interval })} />
      )}
      {isCronChoice(repeat) && cron && (
        <CronScheduleEditor
          choice={repeat}
          value={cronForm}
          runs={cron.runs}
          error={cron.error}
          onChange={(changed) => onChange({ cron: changed, isCronChanged: true })}
        />
      )}
      {kind === "routine" && isInCloud && (
        <p className="text-ink-secondary text-sm">{translate("routines.event.cloud")}</p>
      )}
    </div>
  );
}

interface TimeRowProps extends Pick<ScheduleFieldsProps, "form" | "onChange"> {
  readonly at: number;
}

function TimeRow({ form: { kind, repeat, date, time, durationMinutes }, at, onChange }: TimeRowProps) {
  const isCall = kind === "call";
  const caption =
    !isCall && { none: translate("routines.when.starts"), weekly: translate("routines.when.on") }[repeat as string];
  const hasDate = isCall || repeat === "none" || repeat === "weekly";
  return (
    <div className="flex flex-wrap items-center gap-2">
      {caption}
      {hasDate && (
        <TextField
          type="date"
          label={translate("routines.when.date")}
          required
          aria-invalid={date === ""}
          value={date}
          onChange={({ target }) => onChange({ date: target.value })}
        />
      )}
      <TextField
        type="time"
        label={translate("routines.when.time")}
        required
        step={SNAP_MINUTES * 60}
        aria-invalid={time === ""}
        value={time}
        onChange={({ target }) => onChange({ time: target.value })}
      />
      {isCall && !Number.isNaN(at) && (
        <>
          to <span className="fact">{formatClockTime(at + durationMinutes * 60_000)}</span>
          <SelectField
            label="Call duration"
            value={durationMinutes}
            onChange={({ target }) => onChange({ durationMinutes: Number(target.value) })}
          >
            {CALL_DURATIONS.map((minutes) => (
              <option key={minutes} value={minutes}>
                {durationLabel(minutes)}
              </option>
            ))}
          </SelectField>
        </>
      )}
    </div>
  );
}
