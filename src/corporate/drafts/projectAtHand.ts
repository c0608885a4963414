import { createContext } from "react";
import type { ProjectDesk } from "./projectDesk";

/** The project of the conversation that a view stands beside; null where there is none. */
export const ProjectAtHandContext = createContext<ProjectDesk | null>(null);
