import { Plus, X } from "lucide-react";
import { type FormEvent, useMemo, useRef, useState } from "react";
import { z } from "zod";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import type { Configuration } from "@/lib/records/config";
import { useAppStore, useSaveConfig } from "@/store";
import { Button, ErrorLine, Field, IconButton, SettingsCard, TextField, useFocusAfterAction } from "@/ui";
import { EMPTY_PRICE_ROW, type PriceRow, parseCurrency, parsePrices, priceRowsOf } from "./spending-rules";

/** The grid of a price row: four fields and a button. In a narrow window, the model is above its prices. */
const COLUMNS =
  "grid grid-cols-[repeat(3,minmax(0,1fr))_var(--spacing-control)] gap-2 sm:grid-cols-[minmax(0,1fr)_repeat(3,5.5rem)_var(--spacing-control)]";

const draftShape = z.object({
  currency: z.string(),
  rows: z
    .array(z.object({ id: z.number(), key: z.string(), input: z.string(), output: z.string(), cached: z.string() }))
    .readonly(),
});

type Draft = z.infer<typeof draftShape>;

/** Edits the prices that the workspace charges for each model's tokens. */
export function ModelPricesCard() {
  const stored = useAppStore(({ config }) => config?.billing);
  const saveConfig = useSaveConfig();
  const saving = useAction({ title: translate("usage.prices.title") });
  // Depends on the stored record, which the store replaces only if its content has changed.
  const saved = useMemo(() => toDraft(stored), [stored]);
  const { value: draft, change: setDraft, discard: end } = useKeptInput("model prices", saved, draftShape);
  const [newId, setNewId] = useState<number>();
  const addButton = useRef<HTMLButtonElement>(null);
  useFocusAfterAction(saving.isRunning);

  const changeRow = (id: number, changes: Partial<PriceRow>) =>
    setDraft({ ...draft, rows: draft.rows.map((row) => (row.id === id ? { ...row, ...changes } : row)) });
  function addRow() {
    const id = Math.max(0, ...draft.rows.map((row) => row.id)) + 1;
    setNewId(id);
    setDraft({ ...draft, rows: [...draft.rows, { ...EMPTY_PRICE_ROW, id }] });
  }
  function removeRow(id: number) {
    setDraft({ ...draft, rows: draft.rows.filter((row) => row.id !== id) });
    addButton.current?.focus();
  }
  function savePrices(event: FormEvent) {
    event.preventDefault();
    void saving.run(async () => {
      const parsed = parsePrices(draft.rows);
      if ("invalidModel" in parsed) throw new Error(translate("usage.prices.invalid", { model: parsed.invalidModel }));
      const currency = parseCurrency(draft.currency);
      if (!currency) throw new Error(translate("usage.prices.currencyInvalid"));
      await saveConfig({ billing: { currency, prices: parsed.prices } }, { method: "PUT" });
      end();
    });
  }
  return (
    <SettingsCard title={translate("usage.prices.title")} subtitle={translate("usage.prices.subtitle")}>
      <form className="grid gap-4" onSubmit={savePrices}>
        <Field label={translate("usage.prices.currency")}>
          {(id) => (
            <TextField
              id={id}
              maxLength={3}
              autoComplete="off"
              spellCheck={false}
              className="w-20 *:uppercase"
              disabled={saving.isRunning}
              value={draft.currency}
              onChange={({ target }) => setDraft({ ...draft, currency: target.value })}
            />
          )}
        </Field>
        <div className="grid gap-3 sm:gap-2">
          <div aria-hidden="true" className={`${COLUMNS} text-ink-secondary text-sm max-sm:hidden`}>
            <span>{translate("usage.prices.colModel")}</span>
            <PriceHeadings />
          </div>
          {draft.rows.map((row) => (
            <PriceFields
              key={row.id}
              row={row}
              takesFocus={row.id === newId}
              isDisabled={saving.isRunning}
              onChange={(changes) => changeRow(row.id, changes)}
              onRemove={() => removeRow(row.id)}
            />
          ))}
        </div>
        <div>
          <div className="flex flex-wrap gap-2">
            <Button ref={addButton} size="large" icon={<Plus />} disabled={saving.isRunning} onClick={addRow}>
              {translate("usage.prices.add")}
            </Button>
            <Button type="submit" size="large" busy={saving.isRunning}>
              {translate("common.save")}
            </Button>
          </div>
          <ErrorLine text={saving.error} />
          <p className="mt-2 text-ink-secondary text-sm">{translate("usage.prices.hint")}</p>
        </div>
      </form>
    </SettingsCard>
  );
}

function PriceHeadings() {
  return (
    <>
      <span>{translate("usage.prices.colInput")}</span>
      <span>{translate("usage.prices.colOutput")}</span>
      <span>{translate("usage.prices.colCached")}</span>
    </>
  );
}

interface PriceFieldsProps {
  readonly row: PriceRow;
  readonly takesFocus: boolean;
  readonly isDisabled: boolean;
  readonly onChange: (changes: Partial<PriceRow>) => void;
  readonly onRemove: () => void;
}

function PriceFields({ row, takesFocus, isDisabled, onChange, onRemove }: PriceFieldsProps) {
  const price = { inputMode: "decimal", placeholder: "—", disabled: isDisabled } as const;
  return (
    <fieldset aria-label={row.key || translate("usage.prices.colModel")} className={`${COLUMNS} min-w-0 items-center`}>
      <TextField
        label={translate("usage.prices.colModel")}
        className="max-sm:col-span-full"
        placeholder={translate("usage.prices.modelPlaceholder")}
        autoComplete="off"
        spellCheck={false}
        autoFocus={takesFocus}
        disabled={isDisabled}
        value={row.key}
        onChange={({ target }) => onChange({ key: target.value })}
      />
      <div aria-hidden="true" className={`${COLUMNS} col-span-full -mb-1 text-ink-secondary text-sm sm:hidden`}>
        <PriceHeadings />
      </div>
      <TextField
        label={translate("usage.prices.colInput")}
        value={row.input}
        onChange={({ target }) => onChange({ input: target.value })}
        {...price}
      />
      <TextField
        label={translate("usage.prices.colOutput")}
        value={row.output}
        onChange={({ target }) => onChange({ output: target.value })}
        {...price}
      />
      <TextField
        label={translate("usage.prices.colCached")}
        value={row.cached}
        onChange={({ target }) => onChange({ cached: target.value })}
        {...price}
      />
      <IconButton icon={<X />} label={translate("usage.prices.remove")} disabled={isDisabled} onClick={onRemove} />
    </fieldset>
  );
}

function toDraft(stored: Configuration["billing"]): Draft {
  const rows = priceRowsOf(stored?.prices).map((row, id) => ({ ...row, id }));
  return { currency: stored?.currency ?? "USD", rows };
}
