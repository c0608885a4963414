import { installChunkReloadGuard } from "../../src/shell/startup/chunkReloadGuard";
import { showLoadFailure } from "../../src/shell/startup/loadFailure";
import { clearStaleBuild } from "../../src/shell/startup/staleBuildCheck";
import { askAhead, isMeetingPage } from "./askAhead";

// Already here, for a new build may just have taken the application's own files away.
installChunkReloadGuard();
// Nothing is awaited here: the application uses parts of this file, and would wait for its end.
clearStaleBuild()
  .then(async (reloads) => {
    if (reloads) return;
    askAhead();
    // All at once, for a member far away waits for each.
    if (!isMeetingPage()) import("../../src/portal/TerminalApp").catch(() => {});
    await import("./startClientTerminal");
  })
  .catch(showLoadFailure);
