/*
 * Puts the person from a camera picture before a blurred or replaced background, with WebGL2
 * passes that end on the canvas. Uploads fill textures; a pushed mask is merged with the one
 * before it into a pair of targets that swap roles, and `composite` refines the latest into
 * `alpha`, then blends camera, `alpha` and background. The camera must be uploaded before
 * `blurCam`, `plain` or `composite`, which read the same texture, and a scene before it is
 * composited. The passes share one context, vertex shader and triangle, so each draw sets its own
 * program, framebuffer, viewport and texture units.
 */
import { type Crop, type Pair, WHOLE } from "../coverCrop";
import { MASK_SIZE } from "../framePainter";
import {
  BLUR_SHADER,
  COMPOSITE_SHADER,
  REFINE_SHADER,
  RESAMPLE_SHADER,
  STABILISE_SHADER,
  VERTEX_SHADER,
} from "./compositorShaders";

const LOW_WIDTH = 240;
const LOW_HEIGHT = 135;

/**
 * The kind of value picks the uniform call in `makeProgram`. A list of two goes out as a vec2 and
 * one of another length as a vec3, so a vec4 would need its own branch.
 */
type Input = number | boolean | readonly number[] | WebGLTexture;

/**
 * Width and height must match the texture's storage, since draws take their viewport from them;
 * `resize` changes both together.
 */
interface Target {
  texture: WebGLTexture;
  buffer: WebGLFramebuffer;
  width: number;
  height: number;
}

export interface CompositeParameters {
  /** From 0 to 1. */
  tint: readonly [red: number, green: number, blue: number];
  ambient: number;
  wrap: number;
  dim: number;
  camScale: Pair;
  camOffset: Pair;
  bgScale: Pair;
  bgOffset: Pair;
}

export type GpuCompositor = NonNullable<ReturnType<typeof createGpuCompositor>>;

/** Puts a person before another background on the GPU; none where the browser or its GPU can't. */
export function createGpuCompositor(canvas: HTMLCanvasElement, outputWidth: number, outputHeight: number) {
  const context = canvas.getContext("webgl2", {
    alpha: false,
    antialias: false,
    desynchronized: true,
    preserveDrawingBuffer: false,
  });
  if (!context) return undefined;
  const gl = context;

  // Whatever is made gets listed at once, so that `destroy` can also clear up when linking fails.
  const textures: WebGLTexture[] = [];
  const targets: Target[] = [];
  const shaders: WebGLShader[] = [];
  const programs: WebGLProgram[] = [];

  function makeTexture(): WebGLTexture {
    const texture = gl.createTexture();
    textures.push(texture);
    gl.bindTexture(gl.TEXTURE_2D, texture);
    // The default filter expects mipmaps, which nothing here makes; the texture would then be
    // incomplete and read as black.
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.LINEAR);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
    // One opaque black pixel makes the texture readable before its first upload.
    const black = new Uint8Array([0, 0, 0, 255]);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, 1, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, black);
    return texture;
  }

  function upload(texture: WebGLTexture, picture: TexImageSource): void {
    gl.bindTexture(gl.TEXTURE_2D, texture);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, picture);
  }

  function resize(target: Target, width: number, height: number, fine = false): void {
    // `composite` and `blurCam` come here with every frame. New storage would cost time and wipe
    // the contents, so only a new size gets it; a change of `fine` alone has no effect.
    if (target.width === width && target.height === height) return;
    Object.assign(target, { width, height });
    gl.bindTexture(gl.TEXTURE_2D, target.texture);
    const [format, type] = fine ? [gl.RGBA16F, gl.HALF_FLOAT] : [gl.RGBA8, gl.UNSIGNED_BYTE];
    gl.texImage2D(gl.TEXTURE_2D, 0, format, width, height, 0, gl.RGBA, type, null);
  }

  function makeTarget(width: number, height: number, fine = false): Target {
    // A size of 0 by 0 makes the following `resize` allocate the storage.
    const target: Target = { texture: makeTexture(), buffer: gl.createFramebuffer(), width: 0, height: 0 };
    targets.push(target);
    resize(target, width, height, fine);
    gl.bindFramebuffer(gl.FRAMEBUFFER, target.buffer);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, target.texture, 0);
    return target;
  }

  // Compile errors aren't looked at here: a program with a broken shader doesn't link, and the
  // check of LINK_STATUS finds that.
  function makeShader(kind: GLenum, source: string): WebGLShader {
    const shader = gl.createShader(kind) as WebGLShader;
    shaders.push(shader);
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    return shader;
  }

  const vertexShader = makeShader(gl.VERTEX_SHADER, VERTEX_SHADER);

  /** A program as a function that draws with it, onto a target or the canvas. */
  function makeProgram(fragmentSource: string) {
    const program = gl.createProgram();
    programs.push(program);
    gl.attachShader(program, vertexShader);
    gl.attachShader(program, makeShader(gl.FRAGMENT_SHADER, fragmentSource));
    // This only counts if it comes before linking. With place 0 in every program, one vertex setup
    // serves them all.
    gl.bindAttribLocation(program, 0, "aPosition");
    gl.linkProgram(program);
    const places = new Map<string, WebGLUniformLocation | null>();
    const placeOf = (name: string) => {
      // Null is kept too, hence `has`. WebGL ignores a uniform call with a null place, so a
      // misspelt name passes without an error.
      if (!places.has(name)) places.set(name, gl.getUniformLocation(program, name));
      return places.get(name) as WebGLUniformLocation | null;
    };
    // Inputs that a caller leaves out keep their value from this program's previous draw.
    return (target: Target | null, inputs: Record<string, Input>) => {
      gl.useProgram(program);
      gl.bindFramebuffer(gl.FRAMEBUFFER, target?.buffer ?? null);
      gl.viewport(0, 0, target?.width ?? outputWidth, target?.height ?? outputHeight);
      // Textures take units in the order of the inputs: `composite` puts the camera on 0, alpha on
      // 1, and the two backgrounds on 2 and 3.
      let unit = 0;
      for (const [name, value] of Object.entries(inputs)) {
        const place = placeOf(name);
        if (typeof value === "number") gl.uniform1f(place, value);
        else if (typeof value === "boolean") gl.uniform1i(place, Number(value));
        else if (value instanceof WebGLTexture) {
          gl.activeTexture(gl.TEXTURE0 + unit);
          gl.bindTexture(gl.TEXTURE_2D, value);
          gl.uniform1i(place, unit);
          unit += 1;
        } else if (value.length === 2) gl.uniform2fv(place, value);
        else gl.uniform3fv(place, value);
      }
      gl.activeTexture(gl.TEXTURE0);
      gl.drawArrays(gl.TRIANGLES, 0, 3);
    };
  }

  const resample = makeProgram(RESAMPLE_SHADER);
  const blur = makeProgram(BLUR_SHADER);
  const stabilise = makeProgram(STABILISE_SHADER);
  const refine = makeProgram(REFINE_SHADER);
  const compose = makeProgram(COMPOSITE_SHADER);

  // Reads `corners`, a const declared below, so it may only be called once that line has run.
  function destroy(): void {
    for (const { buffer } of targets) gl.deleteFramebuffer(buffer);
    for (const texture of textures) gl.deleteTexture(texture);
    for (const program of programs) gl.deleteProgram(program);
    for (const shader of shaders) gl.deleteShader(shader);
    gl.deleteBuffer(corners);
    // A browser has few contexts, and would take the oldest from another view.
    gl.getExtension("WEBGL_lose_context")?.loseContext();
  }

  /** One triangle that covers the whole picture. */
  const corners = gl.createBuffer();
  gl.bindBuffer(gl.ARRAY_BUFFER, corners);
  // The long side runs along x + y = 2 and so just touches the corner (1, 1); the visible square
  // from -1 to 1 lies wholly inside.
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW);
  gl.enableVertexAttribArray(0);
  gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0);

  // Asked only after all programs are under way, because reading the status waits for the driver
  // to finish.
  if (!programs.every((program) => gl.getProgramParameter(program, gl.LINK_STATUS))) {
    destroy();
    return undefined;
  }

  // Asking for the extension also switches it on, and without it a half-float texture can't be
  // drawn to. The masks then fall back to 8 bits.
  const fine = gl.getExtension("EXT_color_buffer_float") !== null;
  const camera = makeTexture();
  const newMask = makeTexture();
  const scene = makeTexture();
  // Of each pair the first is the latest.
  let inputs = [makeTexture(), makeTexture()] as const;
  let masks = [makeTarget(MASK_SIZE, MASK_SIZE, fine), makeTarget(MASK_SIZE, MASK_SIZE, fine)] as const;
  const alpha = makeTarget(outputWidth, outputHeight);
  const lowScene = [makeTarget(LOW_WIDTH, LOW_HEIGHT), makeTarget(LOW_WIDTH, LOW_HEIGHT)] as const;
  const blurred = [makeTarget(2, 2), makeTarget(2, 2)] as const;
  // Stays true after the first mask. A compositor made anew begins with false, so its first mask
  // isn't merged with an empty one as if that were known.
  let hasMaskTex = false;

  /** Blurs the first of two targets, with a step in its own pixels. */
  function soften([first, second]: readonly [Target, Target], step: number): void {
    // Across into the second, then down and back into the first, as a texture can't be read while
    // it is drawn to. A step of 1.6 at 240 by 135 is 0.0067 of the width and 0.0119 of the height.
    blur(second, { uTex: first.texture, uDir: [step / first.width, 0] });
    blur(first, { uTex: second.texture, uDir: [0, step / first.height] });
  }

  return {
    get hasMaskTex() {
      return hasMaskTex;
    },

    uploadCam: (picture: TexImageSource) => upload(camera, picture),

    uploadScene(picture: TexImageSource, { scale, offset }: Crop = WHOLE): void {
      upload(scene, picture);
      // The small blurred copy is made once per scene and serves each later `composite` as
      // `uBgLow`.
      resample(lowScene[0], { uTex: scene, uScale: scale, uOffset: offset });
      soften(lowScene, 1.6);
      soften(lowScene, 3.2);
    },

    sceneTex: () => scene,

    /** Takes a new mask, with the picture that it was made from. */
    pushMask(mask: TexImageSource, input: HTMLCanvasElement): void {
      // The person's share is in the mask's opacity, and in its red only as long as that counts in.
      gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
      upload(newMask, mask);
      // The setting belongs to the whole context and would otherwise apply to the pictures
      // uploaded next.
      gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, false);
      // Swapped before the upload, so that the older picture is overwritten and the last one
      // becomes the previous.
      inputs = [inputs[1], inputs[0]];
      upload(inputs[0], input);
      // Draws over the older mask while reading the latest; the swap comes after the draw, unlike
      // that of the inputs.
      stabilise(masks[1], {
        uNewMask: newMask,
        uPrevMask: masks[0].texture,
        uCamLow: inputs[0],
        uPrevCamLow: inputs[1],
        uFirst: !hasMaskTex,
        uMaskTexel: [1 / MASK_SIZE, 1 / MASK_SIZE],
      });
      masks = [masks[1], masks[0]];
      hasMaskTex = true;
    },

    /** The camera's picture out of focus. */
    blurCam(width: number, height: number, radius: number, passes: number, { scale, offset }: Crop): WebGLTexture {
      for (const target of blurred) resize(target, width, height);
      resample(blurred[0], { uTex: camera, uScale: scale, uOffset: offset });
      // Each pass reaches further: a radius of 16 in two passes gives steps of about 2.48 and 4.95
      // pixels of the small target.
      for (let pass = 1; pass <= passes; pass += 1) soften(blurred, ((radius / 3.2308) * pass) / passes);
      // The texture still belongs to the compositor, and the next `blurCam` draws over it.
      return blurred[0].texture;
    },

    /** Draws the person before a background, which is either what `blurCam` gave or the scene. */
    composite(renderScale: number, background: WebGLTexture, isTarget: boolean, parameters: CompositeParameters): void {
      const { tint, ambient, wrap, dim, camScale, camOffset, bgScale, bgOffset } = parameters;
      // Only `alpha` gets coarser, as the last pass draws at the output's size. At 0.55, a width
      // of 1280 becomes 704, while 320 would give 176 and is held at 256.
      const width = Math.max(256, Math.round(outputWidth * renderScale));
      const height = Math.max(144, Math.round(outputHeight * renderScale));
      resize(alpha, width, height);
      refine(alpha, {
        uMask: hasMaskTex ? masks[0].texture : newMask,
        uCam: camera,
        uCamScale: camScale,
        uCamOffset: camOffset,
        uStepUv: [1 / width, 1 / height],
      });
      compose(null, {
        uCam: camera,
        uAlpha: alpha.texture,
        uBg: background,
        uBgLow: isTarget ? background : lowScene[0].texture,
        uBgIsFbo: isTarget,
        uPlain: false,
        uCamScale: camScale,
        uCamOffset: camOffset,
        uBgScale: bgScale,
        uBgOffset: bgOffset,
        uStepUv: [1 / outputWidth, 1 / outputHeight],
        uTint: tint,
        uAmbient: ambient,
        uWrap: wrap,
        uDim: dim,
      });
    },

    /** Draws the camera's picture alone. */
    plain(dim: number, { scale, offset }: Crop): void {
      // Tint, ambient, wrap and the background's crop are left out and keep what the last
      // `composite` set.
      compose(null, {
        uCam: camera,
        uAlpha: alpha.texture,
        uBg: camera,
        uBgLow: camera,
        uPlain: true,
        uCamScale: scale,
        uCamOffset: offset,
        uDim: dim,
      });
    },

    destroy,
  };
}
