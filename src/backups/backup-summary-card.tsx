import { formatNumber } from "@/lib/language/format-number";
import { currentLanguage, type MessageKey, translate } from "@/lib/language/translate";
import type { BackupSummary } from "./backup-records";

export function BackupSummaryCard({ summary }: { readonly summary: BackupSummary }) {
  const facts: readonly (readonly [MessageKey, string])[] = [
    ["backup.date", new Date(summary.createdAt).toLocaleString(currentLanguage())],
    ["backup.version", summary.appVersion],
    ["backup.bots", formatNumber(summary.bots)],
    ["backup.groups", formatNumber(summary.groups)],
    ["backup.threads", formatNumber(summary.threads)],
    ["backup.messages", formatNumber(summary.messages)],
    ["backup.files", formatNumber(summary.files)],
    ["backup.bytes", formatNumber(summary.bytes)],
  ];
  return (
    <section aria-label={translate("backup.preview")} className="rounded-md bg-inset px-3.5 py-3">
      <h4 className="font-medium">{translate("backup.preview")}</h4>
      <dl className="mt-2 grid gap-y-1">
        {facts.map(([key, value]) => (
          <div key={key} className="flex justify-between gap-4">
            <dt className="text-ink-secondary">{translate(key)}</dt>
            <dd className="fact wrap-anywhere min-w-0 text-right">{value}</dd>
          </div>
        ))}
      </dl>
      {summary.warnings.length > 0 && <TextList texts={summary.warnings} className="mt-3 text-warning" />}
      {summary.exclusions.length > 0 && (
        <>
          <h5 className="mt-3 font-medium">{translate("backup.exclusions")}</h5>
          <TextList texts={summary.exclusions} className="mt-1 text-ink-secondary" />
        </>
      )}
    </section>
  );
}

function TextList({ texts, className }: { readonly texts: readonly string[]; readonly className: string }) {
  return (
    <ul className={`list-disc space-y-1 pl-4.5 ${className}`}>
      {texts.map((text) => (
        <li key={text} className="wrap-anywhere">
          {text}
        </li>
      ))}
    </ul>
  );
}
