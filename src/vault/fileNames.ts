/** The extensions of pictures. */
export const IMAGE_EXT_RE = /^(png|jpe?g|webp|gif|avif|heic|heif)$/;

/** The end of a file's name after its last dot, in lower case. */
export const fileExtension = (name: string) => /\.([a-z0-9]+)$/i.exec(name)?.[1]?.toLowerCase() ?? "";

/** Whether a file name, or an extension by itself, is a picture's. */
export const isPictureName = (name: string) => IMAGE_EXT_RE.test(fileExtension(name) || name.toLowerCase());
