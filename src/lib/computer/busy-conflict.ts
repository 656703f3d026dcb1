const BUSY_MESSAGES = [
  "this bot's cloud computer is being changed — wait for it to finish",
  "the VPS is being prepared — try again shortly",
  "VPS connection settings are being updated — wait for them to finish",
  "Box account settings are being updated — wait for them to finish",
];

/** Whether a request was refused only because the computer is being changed. Retry it instead of reporting it. */
export function isComputerBusyConflict({ status, message }: { status?: number; message?: string }): boolean {
  return status === 409 && BUSY_MESSAGES.includes(message ?? "");
}
