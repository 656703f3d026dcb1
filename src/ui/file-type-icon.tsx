import { Braces, File, FileCode, FileImage, FileSpreadsheet, FileText, Folder, type LucideIcon } from "lucide-react";
import { classNames } from "./class-names";

const EXTENSIONS: readonly (readonly [LucideIcon, RegExp])[] = [
  [FileImage, /\.(?:png|jpe?g|gif|webp|svg|avif|heic|ico)$/i],
  [FileSpreadsheet, /\.(?:csv|xlsx?|tsv|numbers)$/i],
  [Braces, /\.json$/i],
  [
    FileCode,
    /\.(?:[cm]?js|[jt]sx?|py|rb|go|rs|java|kt|swift|c|cc|cpp|h|cs|php|sh|ps1|sql|s?css|html?|vue|svelte|ya?ml|toml)$/i,
  ],
  [FileText, /\.(?:mdx?|txt|rtf|docx?|pdf)$/i],
];

export interface FileTypeIconProps {
  readonly name: string;
  readonly isFolder?: boolean;
  readonly className?: string;
}

/** An icon for a file's type, by extension. Only folders get the accent colour. */
export function FileTypeIcon({ name, isFolder = false, className }: FileTypeIconProps) {
  const Icon = isFolder ? Folder : (EXTENSIONS.find(([, names]) => names.test(name))?.[0] ?? File);
  return <Icon className={classNames(isFolder ? "text-accent-text" : "text-ink-secondary", className)} />;
}
