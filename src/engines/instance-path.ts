/** The route of an engine, or of something below it such as "install". */
export function instancePath(instanceId: string, subpath?: string): string {
  const path = `/api/instances/${encodeURIComponent(instanceId)}`;
  return subpath ? `${path}/${subpath}` : path;
}
