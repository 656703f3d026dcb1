/** Free space at or below this triggers the warning. */
export const DISK_LOW_BYTES = 20 * 1024 ** 3;

export interface DiskUsage {
  readonly total: number;
  readonly free: number;
}

/** Validates the usage reported by the desktop shell, and caps `free` at `total`. */
export function normalizeDiskUsage(usage: DiskUsage | null | undefined): DiskUsage | undefined {
  if (!usage || !(usage.total > 0) || !(usage.free >= 0)) return undefined;
  return { total: usage.total, free: Math.min(usage.free, usage.total) };
}

/** Free space in GB, with one decimal below 10 GB. */
export function freeSpaceText({ free }: DiskUsage): string {
  const gigabytes = free / 1024 ** 3;
  return gigabytes < 10 ? gigabytes.toFixed(1) : String(Math.round(gigabytes));
}
