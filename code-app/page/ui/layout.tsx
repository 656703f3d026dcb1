import type { ReactNode } from "react";

/** The classes of the centred column that contains transcripts, the composer and settings. */
export const COLUMN = "mx-auto w-full max-w-chat px-4";

export function Header({ title, detail, children }: { title: string; detail?: string; children?: ReactNode }) {
  return (
    <header className="flex h-13.5 flex-none items-center gap-2 border-b border-hairline px-4">
      <div className="min-w-0 flex-1">
        <h1 className="truncate font-semibold">{title}</h1>
        {detail && <p className="truncate text-sm text-ink-secondary">{detail}</p>}
      </div>
      {children}
    </header>
  );
}

export function EmptyState({ title, text, children }: { title: string; text: string; children?: ReactNode }) {
  return (
    <div className="flex flex-1 flex-col items-center justify-center gap-2 p-6 text-center">
      <h2 className="text-2xl font-semibold wrap-anywhere">{title}</h2>
      <p className="max-w-md text-ink-secondary">{text}</p>
      <div className="mt-3 flex flex-wrap justify-center gap-2">{children}</div>
    </div>
  );
}

export function SettingRow({ title, reason, children }: { title: string; reason: string; children: ReactNode }) {
  return (
    <div className="flex flex-wrap items-center justify-end gap-x-4 gap-y-2 px-4 py-3">
      <div className="min-w-60 flex-1">
        <p className="truncate font-medium">{title}</p>
        <p className="text-sm text-ink-secondary">{reason}</p>
      </div>
      {children}
    </div>
  );
}
