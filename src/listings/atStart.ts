import { registerSessionCacheCleaner } from "../session/sessionCaches";
import { forgetMemberLists } from "./memberLists";

// Private notes must go with the session, also when the listings were never opened since the last reload.
registerSessionCacheCleaner(forgetMemberLists);
