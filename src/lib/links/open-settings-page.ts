import { showError, showNotice } from "@/lib/notices/notices";

/** Shows a notice if a page of the system's settings could not be opened: not every system has one. */
export function reportSettingsPage(opening: Promise<boolean> | undefined): void {
  opening?.then(
    (isOpen) =>
      isOpen ||
      showNotice({ text: "Orvane can't open this page on your system. Open its settings yourself.", isError: true }),
    showError,
  );
}
