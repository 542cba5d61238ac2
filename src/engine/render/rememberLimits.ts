const MAX_TEXTURE_MAX_ANISOTROPY = 0x84ff;

/**
 * The library asks for this limit with every new picture, and each answer has to wait until the graphics card has drawn
 * all it was told before. The limit never changes, so it is asked for once.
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
