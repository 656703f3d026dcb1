import { Braces, File, FileCode, FileText, Film, Globe, Image, type LucideIcon, Music, Sheet } from "lucide-react";
import type { CSSProperties } from "react";
import { classNames } from "@/ui/class-names";
import { type FileKind, fileKindOf } from "./file-kinds";

const SYMBOLS: Readonly<Record<FileKind, LucideIcon>> = {
  image: Image,
  html: Globe,
  pdf: FileText,
  video: Film,
  audio: Music,
  json: Braces,
  markdown: FileText,
  sheet: Sheet,
  code: FileCode,
  text: FileText,
  file: File,
};

const SIZES = {
  large: { tile: "size-12 rounded-lg", symbol: 22 },
  medium: { tile: "size-9 rounded-md", symbol: 17 },
  small: { tile: "size-7 rounded-sm", symbol: 14 },
};

interface FileKindSymbolProps {
  readonly name: string;
  readonly size?: number;
  readonly style?: CSSProperties;
}

export function FileKindSymbol({ name, size = 16, style }: FileKindSymbolProps) {
  const Icon = SYMBOLS[fileKindOf(name)];
  return <Icon style={{ width: size, height: size, ...style }} />;
}

export function FileKindIcon({ name, size = "medium" }: { readonly name: string; readonly size?: keyof typeof SIZES }) {
  return (
    <span
      aria-hidden="true"
      className={classNames("grid flex-none place-items-center bg-current/13", SIZES[size].tile)}
      style={{ color: `var(--color-file-${fileKindOf(name)}, var(--color-ink-secondary))` }}
    >
      <FileKindSymbol name={name} size={SIZES[size].symbol} />
    </span>
  );
}
