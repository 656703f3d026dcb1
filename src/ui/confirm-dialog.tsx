import { TriangleAlert } from "lucide-react";
import type { ReactNode, RefObject } from "react";
import { translate } from "@/lib/language/translate";
import { Button } from "./button";
import { classNames } from "./class-names";
import { ModalLayer } from "./modal-layer";

export interface ConfirmDialogProps {
  readonly title: string;
  readonly body: ReactNode;
  /** The confirm button's text. Name the action: "Delete room", never "OK". */
  readonly confirmLabel: string;
  readonly tone?: "danger" | "neutral";
  readonly icon?: ReactNode;
  readonly onCancel: () => void;
  readonly onConfirm: (click: Pick<MouseEvent, "detail">) => void;
  /** A less drastic action, shown only if `onSecondary` is also set. */
  readonly secondaryLabel?: string;
  readonly onSecondary?: () => void;
}

export interface ModalShellProps extends ConfirmDialogProps {
  readonly open: boolean;
  /** Receives focus on close if the previously focused element is gone. */
  readonly returnFocusRef?: RefObject<HTMLElement | null>;
}

/** A modal confirmation for an irreversible action. Focus starts on Cancel. */
export function ModalShell({ open, returnFocusRef, ...question }: ModalShellProps) {
  if (!open) return null;
  return (
    <ModalLayer
      onClose={question.onCancel}
      focus={(panel) => panel.querySelector("button")}
      returnFocusRef={returnFocusRef}
      backdropClassName="items-center justify-center p-4"
      className="w-full max-w-105 transition-[opacity,translate] duration-fold starting:translate-y-2 starting:opacity-0"
    >
      <ConfirmDialog {...question} />
    </ModalLayer>
  );
}

/** The confirmation's content. `ModalShell` shows it as a modal. */
function ConfirmDialog({
  title,
  body,
  confirmLabel,
  tone = "danger",
  icon = <TriangleAlert className="size-5" />,
  onCancel,
  onConfirm,
  secondaryLabel,
  onSecondary,
}: ConfirmDialogProps) {
  const isDanger = tone === "danger";
  return (
    <div
      role="alertdialog"
      aria-modal="true"
      aria-labelledby="confirm-dialog-title"
      aria-describedby="confirm-dialog-body"
      className={classNames(
        "flex max-h-[calc(100dvh-2rem)] w-full max-w-105 flex-col rounded-xl bg-card p-5 pb-4 shadow-lg",
        isDanger && "inset-ring inset-ring-danger/55",
      )}
    >
      <div className="flex min-h-0 gap-3 overflow-y-auto">
        <span className={classNames("mt-0.5 flex-none", isDanger ? "text-danger" : "text-warning")}>{icon}</span>
        <div className="min-w-0 flex-1">
          <h2 id="confirm-dialog-title" className="wrap-break-word font-semibold text-xl">
            {title}
          </h2>
          <div id="confirm-dialog-body" className="wrap-break-word mt-2 text-ink-secondary">
            {body}
          </div>
        </div>
      </div>
      <div className="mt-5 flex flex-wrap justify-end gap-2">
        <Button size="large" onClick={onCancel}>
          {translate("common.cancel")}
        </Button>
        {secondaryLabel && onSecondary && (
          <Button size="large" onClick={onSecondary}>
            {secondaryLabel}
          </Button>
        )}
        <Button size="large" variant={isDanger ? "danger" : "accent"} onClick={onConfirm}>
          {confirmLabel}
        </Button>
      </div>
    </div>
  );
}
