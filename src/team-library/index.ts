export { exportTeamFile } from "./export-team-file";
export { openTeamLibrary } from "./team-library";
export { TeamLibraryHost } from "./team-library-host";
