import { useId } from "react";
import { currentLanguage, translate } from "@/lib/language/translate";
import { Field, SelectField, TextField } from "@/ui";
import { type CronChoice, type CronForm, scheduleFromEditor } from "./cron-form";
import { NextRunsPreview } from "./next-runs-preview";

const MONTHS = Array.from({ length: 12 }, (_, index) => index);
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
  const monthName = new Intl.DateTimeFormat(currentLanguage(), { month: "long" });
  const valueProps = (field: keyof CronForm) => ({
    value: value[field],
    onChange: ({ target }: { readonly target: { readonly value: string } }) =>
      onChange({ ...value, [field]: target.value }),
  });
  /**
   * Returns the props that mark a field as invalid. `otherField` replaces the other field's value with a valid one: if
   * there is still an error, this field causes it.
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
        <Field label={translate("schedule.cron")} help={translate("schedule.cronHelp")}>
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
            <Field label={translate("routines.month")}>
              {(id) => (
                <SelectField id={id} {...valueProps("month")}>
                  {MONTHS.map((month) => (
                    <option key={month} value={month + 1}>
                      {monthName.format(new Date(2001, month))}
                    </option>
                  ))}
                </SelectField>
              )}
            </Field>
          )}
          <Field label={translate("schedule.dayOfMonth")}>
            {(id) => (
              <SelectField id={id} {...valueProps("day")}>
                {DAYS.map((day) => (
                  <option key={day}>{day}</option>
                ))}
                <option value="L">{translate("schedule.lastDay")}</option>
              </SelectField>
            )}
          </Field>
          <Field label={translate("routines.when.time")}>
            {(id) => <TextField id={id} type="time" step={60} {...valueProps("time")} />}
          </Field>
        </div>
      )}
      {choice !== "cron" && Number(value.day) > 28 && (
        <p className="text-ink-secondary text-sm">{translate("schedule.skippedMonths")}</p>
      )}
      <Field label={translate("schedule.timeZone")}>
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
