import { fileExtension } from "../fileNames";

/** What the vault takes, by the end of a file's name. */
export const VAULT_FILE_EXTENSIONS: readonly string[] = [
  "pdf docx doc csv xlsx xls pptx ppt txt md json xml html htm eml rtf",
  "png jpg jpeg webp gif heic heif avif tif tiff zip 7z",
  "mp3 wav m4a aac ogg flac mp4 mov webm mkv avi",
  "dwg dxf ifc rvt skp glb gltf step stp obj fbx",
].flatMap((extensions) => extensions.split(" "));

const READ_OR_UNPACKED = ["pdf", "png", "jpg", "jpeg", "webp", "gif", "zip"];

/** Always plain files: never read into the message, never unpacked. */
export const PLAIN_FILE_EXTENSIONS = VAULT_FILE_EXTENSIONS.filter((extension) => !READ_OR_UNPACKED.includes(extension));

/** Dropped files that only hold a link. */
export const SHORTCUT_FILE_EXTENSIONS: readonly string[] = ["webloc", "url"];

export const ATTACH_ACCEPT = VAULT_FILE_EXTENSIONS.map((extension) => `.${extension}`).join(",");
export const FILING_ACCEPT = `application/pdf,image/*,${ATTACH_ACCEPT}`;

export const endsInOneOf = (name: string, extensions: readonly string[]) => extensions.includes(fileExtension(name));

interface FileSign {
  name: string;
  type: string;
}

const PLAIN_TYPE =
  /msword|officedocument|ms-excel|text\/(plain|markdown|csv|xml|html|rtf)|application\/(json|xml|rtf)|message\/rfc822|image\/(tiff|heic|heif|avif)|^(audio|video)\//;

export const isPlainFile = ({ name, type }: FileSign) =>
  endsInOneOf(name, PLAIN_FILE_EXTENSIONS) || PLAIN_TYPE.test(type.toLowerCase());

/** An archive that the House unpacks, which gzip and bzip aren't. Office files are zipped too, but plain files all the same. */
export const isArchiveFile = (file: FileSign) =>
  !isPlainFile(file) && (fileExtension(file.name) === "zip" || /\bzip/i.test(file.type));

export const isPdfFile = ({ name, type }: FileSign) =>
  type.toLowerCase() === "application/pdf" || fileExtension(name) === "pdf";

/** A picture that the model can see as it is. */
export const isInlinePicture = ({ name, type }: FileSign) =>
  /^image\/(jpeg|png|webp|gif)$/i.test(type) || endsInOneOf(name, ["png", "jpg", "jpeg", "webp", "gif"]);

const VAULT_TYPE = new RegExp(
  [
    "^application/(pdf|json|xml|rtf|zip|x-zip-compressed|msword)$",
    "^image/(jpeg|png|webp|gif|tiff|heic|heif|avif)$",
    "^audio/(mpeg|mp3|wav|x-wav|mp4|m4a|aac|ogg|flac|webm)$",
    "^video/(mp4|quicktime|webm)$",
    "^text/(plain|markdown|csv|xml|html|rtf)$",
    "^message/rfc822$",
    "officedocument|ms-excel",
  ].join("|"),
);

export const isSupportedVaultFile = ({ name, type }: FileSign) =>
  endsInOneOf(name, VAULT_FILE_EXTENSIONS) || VAULT_TYPE.test(type.toLowerCase());
