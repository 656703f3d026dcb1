const CRON_PRESETS: Readonly<Record<string, string>> = {
  "@yearly": "0 0 1 1 *",
  "@annually": "0 0 1 1 *",
  "@monthly": "0 0 1 * *",
  "@weekly": "0 0 * * 0",
  "@daily": "0 0 * * *",
  "@midnight": "0 0 * * *",
  "@hourly": "0 * * * *",
};

/**
 * Expands presets such as "@daily", removes a seconds field and collapses spaces. It does not validate the expression.
 */
export function normalizeCronExpression(text: string): string {
  const expression = text.trim().replace(/\s+/g, " ");
  const preset = CRON_PRESETS[expression.toLowerCase()];
  if (preset) return preset;
  const fields = expression.split(" ");
  return fields.length === 6 ? fields.slice(1).join(" ") : expression;
}
