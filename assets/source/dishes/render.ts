/**
 * Draws the dish pictures. Each dish is a small scene, <id>.glsl: in shipped/ those that the app carries, in served/
 * those that only the stand-in's menu has. All share one table, one window and one camera (kitchen.glsl, pantry.glsl,
 * tracer.glsl). The app never runs this; run it after a scene was changed:
 *
 *   npx tsx assets/source/dishes/render.ts               (all)
 *   npx tsx assets/source/dishes/render.ts chuanr salad  (only these)
 *
 * It needs Chromium and ImageMagick. WIDTH=400 PASSES=10 gives a quick, grainy draft; OUT=folder writes elsewhere.
 */
import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { chromium } from '@playwright/test'
import { findChromium } from '../../../scripts/chromium'

const SHAPE = 0.82
const SHELVES = [
  { scenes: 'shipped', pictures: 'assets/dishes', width: 1000, passes: 80, mostBytes: '58kb' },
  // These come over the network, many at once.
  { scenes: 'served', pictures: 'server/seed/dishes', width: 720, passes: 20, mostBytes: '36kb' },
]

const source = (name: string) => readFileSync(join(__dirname, `${name}.glsl`), 'utf8')

/** A set meal names its dishes ("// serves shipped/chuanr ..."); their scenes are numbered and laid out by meal.glsl. */
function withCourses(scene: string): string {
  const names = /\/\/ serves (.+)/.exec(scene)?.[1]?.split(' ')
  if (!names) return scene
  const courses = names.map((name, index) =>
    source(name)
      .replace(/^#define .*/gm, '')
      .replace(/\b(dish|bump|food)\(/g, `$1${index}(`),
  )
  return scene + courses.join('') + source('meal')
}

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
  const named = process.argv.slice(2)
  const wanted = SHELVES.flatMap((shelf) =>
    readdirSync(join(__dirname, shelf.scenes)).map((file) => ({ ...shelf, dish: basename(file, '.glsl') })),
  ).filter(({ dish }) => !named.length || named.includes(dish))

  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--no-sandbox', '--disable-gpu-watchdog', '--use-gl=angle', '--use-angle=gl-egl', '--ignore-gpu-blocklist'],
  })
  const page = await browser.newPage()
  await page.evaluate('globalThis.__name = (f) => f') // tsx wraps inner functions in a call of this
  for (const { dish, scenes, pictures, mostBytes, ...usual } of wanted) {
    const started = Date.now()
    const scene = source(`${scenes}/${dish}`)
    const width = Number(process.env.WIDTH ?? usual.width)
    const picture = await page.evaluate(draw, {
      trace: source('kitchen') + source('pantry') + withCourses(scene) + source('tracer'),
      develop: source('kitchen') + source('develop'),
      steam: Number(/\/\/ steam ([\d.]+)/.exec(scene)?.[1] ?? 0),
      width,
      height: Math.round(width * SHAPE),
      passes: Number(process.env.PASSES ?? usual.passes),
    })
    const png = Buffer.from(picture.slice(picture.indexOf(',') + 1), 'base64')
    const jpg = ['-strip', '-interlace', 'Plane', '-sampling-factor', '4:2:0', '-define', `jpeg:extent=${mostBytes}`]
    const folder = process.env.OUT ?? join(__dirname, '../../..', pictures)
    execFileSync('convert', ['png:-', ...jpg, join(folder, `${dish}.jpg`)], { input: png })
    console.log(`${dish} ${((Date.now() - started) / 1000).toFixed(1)} s`)
  }
  await browser.close()
}

void main()
