import { translate } from "@/lib/language/translate";
import { CopyCommandRow } from "@/ui";
import { normalizeCustomDomain } from "./domain-name";

interface DnsRecordTableProps {
  /** The address as typed. */
  readonly domain: string;
  readonly serverIpv4: string | null | undefined;
}

/** The DNS record that points the typed address to the server. */
export function DnsRecordTable({ domain, serverIpv4 }: DnsRecordTableProps) {
  const host = normalizeCustomDomain(domain);
  if (!host) return <p className="text-ink-secondary">{translate("settings.domain.enterDomain")}</p>;
  const title = translate("settings.domain.dnsRecord");
  const rows = [
    { label: translate("settings.domain.recordType"), value: "A" },
    { label: translate("settings.domain.recordName"), value: host },
    { label: translate("settings.domain.recordValue"), value: serverIpv4 },
  ];
  return (
    <section aria-label={title}>
      <h4 className="font-medium">{title}</h4>
      <dl className="mt-2 grid items-center gap-x-4 gap-y-2 sm:grid-cols-[auto_minmax(0,1fr)]">
        {rows.map(({ label, value }) => (
          <div key={label} className="contents">
            <dt className="text-ink-secondary max-sm:-mb-1">{label}</dt>
            <dd>
              {value ? (
                <CopyCommandRow command={value} copyLabel={translate("settings.domain.copyField", { field: label })} />
              ) : (
                <span className="text-warning">{translate("settings.domain.missingIp")}</span>
              )}
            </dd>
          </div>
        ))}
      </dl>
      <p className="mt-2 text-ink-secondary text-sm">{translate("settings.domain.recordHint")}</p>
    </section>
  );
}
