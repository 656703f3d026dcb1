import { useId } from "react";
import { Field, SelectField, TextField } from "@/ui";
import { type CronChoice, type CronForm, scheduleFromEditor } from "./cron-form";
import { NextRunsPreview } from "./next-runs-preview";

const MONTH_OPTIONS = Array.from({ length: 12 }, (_, month) => ({
  value: String(month + 1),
  label: new Intl.DateTimeFormat("en", { month: "long" }).format(new Date(2001, month)),
}));
const DAYS = Array.from({ length: 31 }, (_, index) => String(index + 1));

/** Suggestions only: any zone can be typed. */
const TIME_ZONE_OPTIONS = ["UTC", ...(Intl.supportedValuesOf?.("timeZone") ?? []).filter((zone) => zone !== "UTC")];

export interface CronScheduleEditorProps {
  readonly choice: CronChoice;
  readonly value: CronForm;
  readonly onChange: (value: CronForm) => void;
  /** The next runs to preview while there is no error. */
  readonly runs: readonly number[];
  readonly error: string;
}

export function CronScheduleEditor({ choice, value, onChange, runs, error }: CronScheduleEditorProps) {
  const zonesId = useId();
  const errorId = useId();
  const valueProps = (field: keyof CronForm) => ({
    value: value[field],
    onChange: ({ target }: { readonly target: { readonly value: string } }) =>
      onChange({ ...value, [field]: target.value }),
  });
  /**
   * Returns the props that mark a field as invalid. A field is marked if correcting the other one would not remove the
   * error.
   */
  const errorProps = (otherField: Partial<CronForm>) =>
    error !== "" &&
    scheduleFromEditor("cron", { ...value, ...otherField }, Date.now()).error !== "" && {
      "aria-invalid": true,
      "aria-describedby": errorId,
    };
  return (
    <div className="flex flex-col gap-3">
      {choice === "cron" ? (
        <Field
          label="Cron expression"
          help="Minute · hour · day of month · month · day of week. For example, 0 9 1 * * runs at 9 am on the first of each month."
        >
          {(id) => (
            <TextField
              id={id}
              className="font-mono"
              placeholder="0 9 1 * *"
              spellCheck={false}
              autoComplete="off"
              {...errorProps({ timeZone: "UTC" })}
              {...valueProps("expression")}
            />
          )}
        </Field>
      ) : (
        <div className="flex flex-wrap gap-3">
          {choice === "yearly" && (
            <Field label="Month">
              {(id) => (
                <SelectField id={id} {...valueProps("month")}>
                  {MONTH_OPTIONS.map((month) => (
                    <option key={month.value} value={month.value}>
                      {month.label}
                    </option>
                  ))}
                </SelectField>
              )}
            </Field>
          )}
          <Field label="Day of month">
            {(id) => (
              <SelectField id={id} {...valueProps("day")}>
                {DAYS.map((day) => (
                  <option key={day}>{day}</option>
                ))}
                <option value="L">Last day</option>
              </SelectField>
            )}
          </Field>
          <Field label="Time">{(id) => <TextField id={id} type="time" step={60} {...valueProps("time")} />}</Field>
        </div>
      )}
      {choice !== "cron" && Number(value.day) > 28 && (
        <p className="text-ink-secondary text-sm">
          Months without this date are skipped. Choose Last day to always use the end of the month.
        </p>
      )}
      <Field label="Time zone">
        {(id) => (
          <TextField
            id={id}
            list={zonesId}
            placeholder="America/New_York"
            spellCheck={false}
            autoComplete="off"
            {...errorProps({ expression: "0 0 * * *" })}
            {...valueProps("timeZone")}
          />
        )}
      </Field>
      <datalist id={zonesId}>
        {TIME_ZONE_OPTIONS.map((zone) => (
          <option key={zone} value={zone} />
        ))}
      </datalist>
      {error ? (
        <p id={errorId} role="alert" className="text-danger text-sm">
          {error}
        </p>
      ) : (
        <NextRunsPreview runs={runs} timeZone={value.timeZone.trim()} />
      )}
    </div>
  );
}
