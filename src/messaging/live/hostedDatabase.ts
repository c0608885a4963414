/*
 * Wraps Firebase as a RealtimeDatabase and loads its library when signing in, listening or writing
 * first needs it. The three share one opening promise, so calls made during loading wait for the
 * same app; isSignedIn looks at the opened service alone and is false until then. listen and merge
 * return at once and do their work when the library is there.
 */
import type { FirebaseOptions } from "firebase/app";
import type { LiveDocument, RealtimeDatabase } from "./realtimeDatabase";

/** The service's own library, loaded when it is first needed. */
async function open(config: FirebaseOptions) {
  const [{ getApps, initializeApp }, auth, store] = await Promise.all([
    import("firebase/app"),
    import("firebase/auth"),
    import("firebase/firestore"),
  ]);
  // An app that already exists is used again with its present sign-in object; only a new app has
  // its sign-in initialised here, with the memory persistence.
  const [present] = getApps();
  const app = present ?? initializeApp(config);
  // The sign-in ends with the page: nothing of it may stay on the device.
  const identity = present ? auth.getAuth(app) : auth.initializeAuth(app, { persistence: auth.inMemoryPersistence });
  return { ...store, auth, identity, database: store.getFirestore(app) };
}

type Opened = Awaited<ReturnType<typeof open>>;

function follow(service: Opened, ...[query, changed, refused]: Parameters<RealtimeDatabase["listen"]>): () => void {
  const { collection, containing, orderBy } = query;
  const conditions = [
    ...(containing ? [service.where(containing.field, "array-contains", containing.value)] : []),
    ...(orderBy ? [service.orderBy(orderBy)] : []),
  ];
  // Holds one record per document for this listener. Only changed documents get a new one, so
  // callers can tell by identity that a document stayed the same.
  const known = new Map<string, LiveDocument>();
  return service.onSnapshot(
    service.query(service.collection(service.database, collection), ...conditions),
    (snapshot) => {
      for (const { type, doc } of snapshot.docChanges()) {
        if (type === "removed") known.delete(doc.id);
        else known.set(doc.id, { id: doc.id, data: doc.data({ serverTimestamps: "estimate" }) });
      }
      changed(snapshot.docs.flatMap(({ id }) => known.get(id) ?? []));
    },
    () => refused?.(),
  );
}

/** The database of a hosting service, for deployments that name one. */
export function createHostedDatabase(config: FirebaseOptions): RealtimeDatabase {
  let opening: Promise<Opened> | undefined;
  let opened: Opened | undefined;
  const use = () => {
    opening ??= open(config).then((service) => {
      opened = service;
      return service;
    });
    // A part of the library that didn't load is asked for again next time.
    opening.catch(() => {
      opening = undefined;
    });
    return opening;
  };

  return {
    signIn: async (token) => {
      const { auth, identity } = await use();
      await auth.signInWithCustomToken(identity, token);
    },
    isSignedIn: () => Boolean(opened?.identity.currentUser),
    listen: (...asked) => {
      // The caller may stop before the library has loaded. isOver then keeps follow from starting;
      // once it has started, end is its real unsubscribe function.
      let isOver = false;
      let end = () => {};
      use()
        .then((service) => {
          if (!isOver) end = follow(service, ...asked);
        })
        .catch(() => {});
      return () => {
        isOver = true;
        end();
      };
    },
    // The service's time is written last, so it replaces an "at" among the members, and the merge
    // option leaves the document's other fields alone.
    merge: (path, members) => {
      use()
        .then(({ database, doc, serverTimestamp, setDoc }) =>
          setDoc(doc(database, path), { ...members, at: serverTimestamp() }, { merge: true }),
        )
        .catch(() => {});
    },
  };
}
