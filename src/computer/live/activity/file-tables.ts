export const ZORAVAR_FOLDERS = ["Documents", "Spreadsheets", "Images", "Media", "Web Pages", "Code", "Other"] as const;

export type ZoravarFolder = (typeof ZORAVAR_FOLDERS)[number];

const FOLDERS = byExtension<ZoravarFolder>([
  ["pdf doc docx md mdx markdown txt rtf odt ppt pptx key pages epub", "Documents"],
  ["csv tsv xls xlsx ods numbers json jsonl xml yaml yml sql parquet", "Spreadsheets"],
  ["png jpg jpeg gif webp svg bmp ico heic avif tif tiff", "Images"],
  ["mp3 wav m4a ogg flac aac mp4 mov webm mkv avi", "Media"],
  ["html htm css", "Web Pages"],
  ["js jsx mjs cjs ts tsx py rb go rs java kt swift c cc cpp h hpp cs php sh bash ps1 lua r", "Code"],
  ["toml ini env lock dockerfile", "Code"],
]);

const KINDS = byExtension([
  ["md", "Markdown"],
  ["html htm", "HTML document"],
  ["pdf", "PDF Document"],
  ["csv", "CSV document"],
  ["xlsx", "Excel workbook"],
  ["pptx", "PowerPoint"],
  ["docx", "Word document"],
  ["png", "PNG image"],
  ["jpg jpeg", "JPEG image"],
  ["json", "JSON"],
  ["ts tsx", "TypeScript"],
  ["js", "JavaScript"],
  ["py", "Python script"],
  ["txt", "Plain Text"],
]);

const LANGUAGE_LABELS = byExtension([
  ["html htm", "HTML"],
  ["md", "Markdown"],
  ["ts", "TypeScript"],
  ["tsx", "TypeScript React"],
  ["js", "JavaScript"],
  ["py", "Python"],
  ["css", "CSS"],
  ["json", "JSON"],
  ["csv", "CSV"],
  ["tsv", "TSV"],
  ["xlsx", "Spreadsheet"],
  ["pptx", "Presentation"],
  ["docx", "Document"],
  ["pdf", "PDF"],
  ["yaml yml", "YAML"],
]);

/**
 * Content of at least this length may be incomplete, because the backend truncates a write's content at 4,000
 * characters.
 */
const TRUNCATED_FROM = 3900;

export function zoravarFolderOf(path: string): ZoravarFolder {
  return FOLDERS.get(suffixOf(path)) ?? "Other";
}

export function fileKindText(name: string, isFolder: boolean): string {
  return isFolder ? "Folder" : (KINDS.get(suffixOf(name)) ?? "Document");
}

export function languageLabel(path: string): string {
  return LANGUAGE_LABELS.get(suffixOf(path)) ?? "Plain Text";
}

export function isHtmlPath(path: string): boolean {
  return /\.html?$/i.test(path);
}

export function looksTruncatedHtml(text: string): boolean {
  return text.length >= TRUNCATED_FROM && !/<\/html>$/i.test(text.trimEnd());
}

/** The file's extension, or the whole name if it has none, so that "Dockerfile" and ".env" can be looked up too. */
function suffixOf(path: string): string {
  return path.slice(Math.max(path.lastIndexOf("."), path.lastIndexOf("/")) + 1).toLowerCase();
}

function byExtension<Value extends string>(rows: readonly (readonly [string, Value])[]): ReadonlyMap<string, Value> {
  return new Map(rows.flatMap(([extensions, value]) => extensions.split(" ").map((extension) => [extension, value])));
}
