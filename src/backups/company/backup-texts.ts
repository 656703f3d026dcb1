import { currentLanguage, translate } from "@/lib/language/translate";
import { formatDateTime } from "@/lib/time/clock-time";
import type { CompanyBackupEntry } from "./company-records";

const KIB = 1024;
const MIB = KIB ** 2;
const GIB = KIB ** 3;

export function formatBackupBytes(count: number): string {
  const [size, unit] = count >= GIB ? [GIB, "GiB"] : count >= MIB ? [MIB, "MiB"] : [KIB, "KiB"];
  const amount = (count / size).toLocaleString(currentLanguage(), { maximumFractionDigits: 2 });
  return `${amount} ${unit}`;
}

export function backupEntryDate({ completedAt, createdAt }: CompanyBackupEntry): string {
  for (const time of [completedAt, createdAt]) {
    const date = new Date(time ?? Number.NaN);
    if (!Number.isNaN(date.getTime())) return formatDateTime(date);
  }
  return translate("companyBackup.unknownDate");
}
