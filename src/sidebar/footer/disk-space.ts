/** Below this the drive is nearly full. */
export const DISK_LOW_BYTES = 20 * 1024 ** 3;

export interface DiskUsage {
  readonly total: number;
  readonly free: number;
}

/** What the window reports, if it can be true. */
export function readDiskUsage(usage: DiskUsage | null | undefined): DiskUsage | undefined {
  if (!usage || !(usage.total > 0) || !(usage.free >= 0)) return undefined;
  return { total: usage.total, free: Math.min(usage.free, usage.total) };
}

/** In GB: to a tenth while there are few. */
export function freeSpaceText({ free }: DiskUsage): string {
  const gigabytes = free / 1024 ** 3;
  return gigabytes < 10 ? gigabytes.toFixed(1) : String(Math.round(gigabytes));
}
