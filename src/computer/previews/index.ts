/** Each preview fills its parent, which needs a definite height, and scrolls by itself. */

export { CodeFilePreview } from "./code-file-preview";
export { DelimitedTablePreview } from "./delimited-table-preview";
export { EmbeddedPage } from "./embedded-page";
export { FileKindIcon } from "./file-kind-icon";
export { fileExtension, fileKindLabel, fileKindOf, officeKindOf } from "./file-kinds";
export { LazyOfficePreview as OfficePreview } from "./lazy-office-preview";
export { MarkdownFilePreview } from "./markdown-file-preview";
export { PdfPreview } from "./pdf-preview";
export { PreviewSkeleton } from "./preview-skeleton";
export { ZipListingPreview } from "./zip-listing-preview";
