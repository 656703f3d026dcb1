import { showError, showNotice } from "@/lib/notices/notices";

/** Shows a notice if a page of the system settings could not be opened, since not every system has that page. */
export function reportIfSettingsPageFails(opening: Promise<boolean> | undefined): void {
  opening?.then(
    (isOpen) =>
      isOpen ||
      showNotice({ text: "Orvane can't open this page on your system. Open its settings yourself.", isError: true }),
    showError,
  );
}
