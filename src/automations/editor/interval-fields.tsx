import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { SNAP_MINUTES } from "@/lib/schedules/dates";
import { durationLabel } from "@/lib/schedules/describe";
import { MAX_INTERVAL_MINUTES } from "@/lib/schedules/interval";
import { ALL_WEEKDAYS, WORK_WEEKDAYS } from "@/lib/schedules/weekdays";
import { SelectField, TextField } from "@/ui";
import { DayToggles } from "./day-toggles";
import {
  type DaysMode,
  INTERVAL_PRESETS,
  type IntervalForm,
  intervalErrors,
  intervalNote,
  MIN_INTERVAL_MINUTES,
} from "./interval-form";

const CUSTOM = "custom";

export interface IntervalFieldsProps {
  readonly value: IntervalForm;
  readonly onChange: (value: IntervalForm) => void;
}

export function IntervalFields({ value, onChange }: IntervalFieldsProps) {
  const { everyMinutes, daysMode, customDays, hasWindow, start, end } = value;
  const errors = intervalErrors(value);
  const isPreset = INTERVAL_PRESETS.includes(everyMinutes);
  const [isCustom, setCustom] = useState(!isPreset);
  const updateForm = (patch: Partial<IntervalForm>) => onChange({ ...value, ...patch });

  function chooseStep(choice: string) {
    setCustom(choice === CUSTOM);
    updateForm({ everyMinutes: choice === CUSTOM ? 0 : Number(choice) });
  }
  function chooseDays(mode: DaysMode) {
    const preselected = daysMode === "weekdays" ? WORK_WEEKDAYS : ALL_WEEKDAYS;
    updateForm({ daysMode: mode, ...(mode === "custom" && { customDays: preselected }) });
  }

  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        {translate("schedule.runsEvery")}
        <SelectField
          label={translate("schedule.howOften")}
          value={isCustom ? CUSTOM : everyMinutes}
          onChange={({ target }) => chooseStep(target.value)}
        >
          {INTERVAL_PRESETS.map((minutes) => (
            <option key={minutes} value={minutes}>
              {durationLabel(minutes)}
            </option>
          ))}
          <option value={CUSTOM}>{translate("schedule.custom")}</option>
        </SelectField>
        {isCustom && (
          <span className="flex items-center gap-2">
            <TextField
              type="number"
              className="w-24"
              label={translate("schedule.customMinutes")}
              autoFocus={everyMinutes === 0}
              min={MIN_INTERVAL_MINUTES}
              max={MAX_INTERVAL_MINUTES}
              step={1}
              aria-invalid={errors.step !== undefined}
              value={everyMinutes || ""}
              onChange={({ target }) => updateForm({ everyMinutes: Number(target.value) })}
            />
            {translate("schedule.minutes")}
          </span>
        )}
      </div>
      <FieldNote text={errors.step} isError />
      {!errors.step && <FieldNote text={intervalNote(value)} />}

      <div className="flex flex-wrap items-center gap-2">
        {translate("schedule.onDays")}
        <SelectField
          label={translate("schedule.days")}
          value={daysMode}
          onChange={({ target }) => chooseDays(target.value as DaysMode)}
        >
          <option value="every-day">{translate("responsibilities.schedule.everyDay")}</option>
          <option value="weekdays">{translate("responsibilities.schedule.weekdays")}</option>
          <option value="custom">{translate("schedule.custom")}</option>
        </SelectField>
        <span className="flex items-center gap-2">
          {translate("schedule.during")}
          <SelectField
            label={translate("schedule.hours")}
            value={hasWindow ? CUSTOM : "all-day"}
            onChange={({ target }) => updateForm({ hasWindow: target.value === CUSTOM })}
          >
            <option value="all-day">{translate("schedule.allDay")}</option>
            <option value={CUSTOM}>{translate("schedule.customHours")}</option>
          </SelectField>
        </span>
      </div>

      {daysMode === "custom" && (
        <div>
          <p className="mb-1.5 font-medium">{translate("schedule.chooseDays")}</p>
          <DayToggles
            label={translate("schedule.chooseDays")}
            letters={2}
            selected={customDays}
            onChange={(weekdays) => updateForm({ customDays: weekdays })}
          />
          <FieldNote text={errors.days} isError />
        </div>
      )}
      {hasWindow && (
        <div>
          <div className="flex flex-wrap items-center gap-2">
            {translate("schedule.between")}
            <WindowTime
              label={translate("schedule.windowStart")}
              isInvalid={errors.window !== undefined}
              value={start}
              onChange={(time) => updateForm({ start: time })}
            />
            <span className="flex items-center gap-2">
              {translate("schedule.and")}
              <WindowTime
                label={translate("schedule.windowEnd")}
                isInvalid={errors.window !== undefined}
                // A time field cannot show the end of the day as 24:00.
                value={end === "24:00" ? "00:00" : end}
                onChange={(time) => updateForm({ end: time === "00:00" ? "24:00" : time })}
              />
            </span>
          </div>
          <FieldNote text={errors.window} isError />
        </div>
      )}
    </div>
  );
}

interface WindowTimeProps {
  readonly label: string;
  readonly isInvalid: boolean;
  readonly value: string;
  readonly onChange: (time: string) => void;
}

function WindowTime({ label, isInvalid, value, onChange }: WindowTimeProps) {
  return (
    <TextField
      type="time"
      label={label}
      step={SNAP_MINUTES * 60}
      aria-invalid={isInvalid}
      value={value}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

function FieldNote({ text, isError = false }: { readonly text: string | undefined; readonly isError?: boolean }) {
  if (!text) return null;
  return (
    <p role={isError ? "alert" : "status"} className={isError ? "text-danger text-sm" : "text-warning text-sm"}>
      {text}
    </p>
  );
}
