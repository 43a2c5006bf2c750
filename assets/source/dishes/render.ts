/**
 * Draws the dish pictures that ship with the app. Each dish is a small scene in <id>.glsl; all share one table,
 * one window and one camera (kitchen.glsl, tracer.glsl). The app never runs this; run it after a scene was changed:
 *
 *   npx tsx assets/source/dishes/render.ts               (all)
 *   npx tsx assets/source/dishes/render.ts chuanr salad  (only these)
 *
 * It needs Chromium and ImageMagick. PASSES=10 gives a quick, grainy draft; OUT=folder writes elsewhere.
 */
import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { chromium } from '@playwright/test'
import { findChromium } from '../../../scripts/chromium'

const WIDTH = Number(process.env.WIDTH ?? 1000)
const HEIGHT = Math.round(WIDTH * 0.82)
const PASSES = Number(process.env.PASSES ?? 80)
const OUT = process.env.OUT ?? join(__dirname, '../../dishes')
const MOST_BYTES = '58kb'

const SHARED = ['kitchen', 'tracer', 'develop']
const source = (name: string) => readFileSync(join(__dirname, `${name}.glsl`), 'utf8')

interface Scene {
  trace: string
  develop: string
  steam: number
  width: number
  height: number
  passes: number
}

/** Runs in the page: sums one sample a pixel and pass into a float picture, then develops it. */
async function draw(scene: Scene): Promise<string> {
  const canvas = document.createElement('canvas')
  canvas.width = scene.width
  canvas.height = scene.height
  const gl = canvas.getContext('webgl2', { preserveDrawingBuffer: true })
  if (!gl?.getExtension('EXT_color_buffer_float') || !gl.getExtension('EXT_float_blend'))
    throw new Error('No float pictures')

  const program = (fragment: string) => {
    const made = gl.createProgram()
    const whole = 'void main() { gl_Position = vec4(vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4. - 1., 0, 1); }'
    for (const [kind, text] of [
      [gl.VERTEX_SHADER, whole],
      [gl.FRAGMENT_SHADER, fragment],
    ] as const) {
      const shader = gl.createShader(kind) as WebGLShader
      gl.shaderSource(shader, `#version 300 es\nprecision highp float;\nprecision highp int;\n${text}`)
      gl.compileShader(shader)
      if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) throw new Error(gl.getShaderInfoLog(shader) ?? 'shader')
      gl.attachShader(made, shader)
    }
    gl.linkProgram(made)
    if (!gl.getProgramParameter(made, gl.LINK_STATUS)) throw new Error(gl.getProgramInfoLog(made) ?? 'program')
    gl.useProgram(made)
    gl.uniform2f(gl.getUniformLocation(made, 'size'), scene.width, scene.height)
    return made
  }

  gl.bindTexture(gl.TEXTURE_2D, gl.createTexture())
  gl.texStorage2D(gl.TEXTURE_2D, 1, gl.RGBA32F, scene.width, scene.height)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST)
  const film = gl.getParameter(gl.TEXTURE_BINDING_2D) as WebGLTexture
  gl.bindFramebuffer(gl.FRAMEBUFFER, gl.createFramebuffer())
  gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, film, 0)
  gl.viewport(0, 0, scene.width, scene.height)

  const tracer = program(scene.trace)
  gl.enable(gl.BLEND)
  gl.blendFunc(gl.ONE, gl.ONE)
  for (let pass = 0; pass < scene.passes; pass++) {
    gl.uniform1i(gl.getUniformLocation(tracer, 'turnNumber'), pass)
    gl.drawArrays(gl.TRIANGLES, 0, 3)
    gl.finish()
    if (pass % 8 === 7) await new Promise((done) => setTimeout(done))
  }
  gl.disable(gl.BLEND)
  gl.bindFramebuffer(gl.FRAMEBUFFER, null)
  const developer = program(scene.develop)
  gl.uniform1f(gl.getUniformLocation(developer, 'steam'), scene.steam)
  gl.uniform1f(gl.getUniformLocation(developer, 'passes'), scene.passes)
  gl.drawArrays(gl.TRIANGLES, 0, 3)
  return canvas.toDataURL('image/png')
}

async function main() {
  const dishes = readdirSync(__dirname)
    .filter((file) => file.endsWith('.glsl'))
    .map((file) => file.slice(0, -'.glsl'.length))
    .filter((name) => !SHARED.includes(name))
  const wanted = process.argv.length > 2 ? process.argv.slice(2) : dishes

  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--no-sandbox', '--disable-gpu-watchdog', '--use-gl=angle', '--use-angle=gl-egl', '--ignore-gpu-blocklist'],
  })
  const page = await browser.newPage()
  await page.evaluate('globalThis.__name = (f) => f') // tsx wraps inner functions in a call of this
  for (const dish of wanted) {
    const started = Date.now()
    const scene = source(dish)
    const picture = await page.evaluate(draw, {
      trace: source('kitchen') + scene + source('tracer'),
      develop: source('kitchen') + source('develop'),
      steam: Number(/\/\/ steam ([\d.]+)/.exec(scene)?.[1] ?? 0),
      width: WIDTH,
      height: HEIGHT,
      passes: PASSES,
    })
    const png = Buffer.from(picture.slice(picture.indexOf(',') + 1), 'base64')
    const jpg = ['-strip', '-interlace', 'Plane', '-sampling-factor', '4:2:0', '-define', `jpeg:extent=${MOST_BYTES}`]
    execFileSync('convert', ['png:-', ...jpg, join(OUT, `${dish}.jpg`)], { input: png })
    console.log(`${dish} ${((Date.now() - started) / 1000).toFixed(1)} s`)
  }
  await browser.close()
}

void main()
