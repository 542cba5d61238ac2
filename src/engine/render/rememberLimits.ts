const MAX_TEXTURE_MAX_ANISOTROPY = 0x84ff;

/**
 * PixiJS queries this limit for every new texture, and each query blocks until the GPU has finished its queued work.
 * The limit never changes, so it is cached.
 */
export function rememberLimits(gl: WebGLRenderingContext): void {
  const ask = gl.getParameter.bind(gl);
  let anisotropy: unknown = null;
  gl.getParameter = name => {
    if (name !== MAX_TEXTURE_MAX_ANISOTROPY) return ask(name);
    anisotropy ??= ask(name);
    return anisotropy;
  };
}
