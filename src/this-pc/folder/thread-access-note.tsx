import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { useState } from "react";
import { stopShortcutText } from "@/lib/computer/this-pc-status";
import { KeyCap, TextLink } from "@/ui";

/** Explains how to stop a bot on this computer, and what bots can access here. */
export function ThreadAccessNote({ status }: { readonly status: LocalComputerStatus }) {
  const [isOpen, setOpen] = useState(false);
  const { stopShortcutRegistered, zoravarSupported, zoravarControl } = status;
  const shortcut = stopShortcutText(status);
  return (
    <footer className="mt-1 border-t px-2 pt-2 pb-1.5 text-ink-secondary text-sm">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <span className="flex-1">
          {stopShortcutRegistered ? (
            <>
              Stop anytime: <KeyCap>{shortcut}</KeyCap>
            </>
          ) : (
            `${shortcut} is taken by another app: use Stop`
          )}
        </span>
        <TextLink aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          {isOpen ? "Hide" : "What can it reach?"}
        </TextLink>
      </div>
      {isOpen && (
        <p className="mt-2">
          Orvane can read and change files in this folder and run commands in it on this computer. The folder limits
          file access only: a command or a program it starts can reach anything your user account can.
          {zoravarSupported &&
            zoravarControl &&
            " With apps, mouse and keyboard on, it can also see your screen, type, click and open any program."}
          {!stopShortcutRegistered &&
            ` The Stop shortcut (${shortcut}) is taken by another app — use the Stop button or the on-screen Stop.`}
        </p>
      )}
    </footer>
  );
}
