import { translate } from "@/lib/language/translate";
import type { ConfirmDialogProps } from "@/ui/confirm-dialog";

/** The texts of the confirmation dialog for archiving or deleting a bot. */
export function confirmBotAction(
  kind: "archive" | "delete",
  name: string,
): Pick<ConfirmDialogProps, "title" | "body" | "confirmLabel" | "tone"> {
  if (kind === "archive") {
    return {
      title: translate("sidebar.confirm.archiveTitle", { name }),
      body: translate("sidebar.confirm.archiveBody", { name }),
      confirmLabel: translate("sidebar.bot.archive"),
      tone: "neutral",
    };
  }
  return {
    title: translate("sidebar.confirm.deleteTitle", { name }),
    body: translate("sidebar.confirm.deleteBody", { name }),
    confirmLabel: translate("sidebar.confirm.deleteConfirmLabel"),
    tone: "danger",
  };
}
