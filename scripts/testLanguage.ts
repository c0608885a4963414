/**
 * Tests read texts as an English machine writes them. Their processes take the language from here as they start: Node
 * from the first, Chromium from the second. "C.UTF-8" needs nothing installed, and reads umlauts in file names.
 */
Object.assign(process.env, { LC_ALL: "C.UTF-8", LANGUAGE: "en_US" });
