import { clearStaleBuild } from "../../src/shell/startup/staleBuildCheck";

if (!(await clearStaleBuild())) await import("./startClientTerminal");
