/*
 * Puts together the GLSL ES 3.00 sources for meshes with and without light, depth alone, quads,
 * the sky, outlines and the full-screen steps that finish the picture. Shared pieces are joined
 * into longer strings when the program starts, in the order in which they stand here, so a piece
 * must stay above the strings that contain it. Two groups are left open: LitFragment still needs a
 * header and its switches, and the screen pieces are joined by the renderer, one program for each
 * way to read, grade and write a colour. Vertex shaders hand values on by name and type, so both
 * sides must change together.
 */
#pragma once

#include <string>

// The shaders' sources. Most work is done for each vertex: pixels are what costs
// time where the processor draws.
namespace Engine::Shaders {

// The version line must come first in a GLSL source, so the text starts right behind the bracket,
// and switches such as WithTexture can only follow this piece. Fragment shaders have no precision
// for floats until one is given, and shadow and 3D samplers have none in either stage; without
// these lines, shaders that use them do not compile.
inline const std::string Header = R"(#version 300 es
precision highp float;
precision highp sampler2DShadow;
precision highp sampler3D;
)";

// With std140 and nothing but mat4 and vec4 there are no gaps: the matrices lie at bytes 0 and 64,
// eye at 128 and fogRange at 240, which makes 256 bytes. What fills the buffer must keep this
// order. For fog from 60 to 260, fogRange.y is 1 / 200 = 0.005; a vertex 160 away then gets 0.5,
// which LitVertex squares to 0.25. With a y of 0 there is no fog at any distance.
inline const std::string View = R"(
layout(std140) uniform View {
  mat4 viewProjection;
  mat4 shadowMatrix;
  vec4 eye;
  vec4 sunDirection;  // towards the sun
  vec4 sunColor;      // w: 1 if it throws shadows
  vec4 ambientSky;
  vec4 ambientEquator;
  vec4 ambientGround;
  vec4 fogColor;
  vec4 fogRange;  // start, 1 / length, and how far shadows start from their surface
};
)";

// Objects of a mesh.
inline const std::string MeshInput = R"(
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec4 aColor;
layout(location = 3) in vec2 aTexCoord;
layout(location = 4) in vec4 aRow0;
layout(location = 5) in vec4 aRow1;
layout(location = 6) in vec4 aRow2;
layout(location = 7) in vec4 aInstanceColor;
layout(location = 8) in vec4 aLook;

vec3 WorldPosition() {
  vec4 p = vec4(aPosition, 1.0);
  return vec3(dot(aRow0, p), dot(aRow1, p), dot(aRow2, p));
}
// Stands on the surface whatever the scale is, also a mirroring one.
vec3 WorldNormal() {
  vec3 x = vec3(aRow0.x, aRow1.x, aRow2.x), y = vec3(aRow0.y, aRow1.y, aRow2.y), z = vec3(aRow0.z, aRow1.z, aRow2.z);
  vec3 yz = cross(y, z);
  vec3 n = yz * aNormal.x + cross(z, x) * aNormal.y + cross(x, y) * aNormal.z;
  return normalize(dot(x, yz) < 0.0 ? -n : n);
}
)";

// Colours that the editor changes: grey, washed out.
inline const std::string Look = R"(
vec3 ApplyLook(vec3 color, vec2 look) {
  float light = dot(color, vec3(0.3, 0.59, 0.11));
  color = mix(color, vec3(light), look.x);
  return mix(color, vec3(0.55 + 0.4 * light), look.y * 0.75);
}
)";

// Ambient light and sunlight go on separately, because a shadow may take away only the sun's part.
// A surface that faces the sun gets 1, one at a right angle 0.15 / 1.15 = 0.13, and nothing
// arrives once the dot product falls to -0.15. The shadow is looked up a little above the surface,
// or the surface would shade itself in spots. Only xyz of that place is passed on, so shadowMatrix
// must not need a division by w. With several samples, centroid keeps texture coordinates inside
// the triangle at its edges.
inline const std::string LitVertex = Header + View + MeshInput + R"(
uniform vec4 uTexturePlace;
out vec3 vAmbient;
out vec3 vSun;
out vec4 vShadow;  // w: fog
centroid out vec2 vTexCoord;
flat out vec2 vLook;
out float vAlpha;

void main() {
  vec3 position = WorldPosition();
  vec3 normal = WorldNormal();
  gl_Position = viewProjection * vec4(position, 1.0);
  vec4 color = aColor * aInstanceColor;
  vec3 ambient = mix(ambientEquator.rgb, normal.y > 0.0 ? ambientSky.rgb : ambientGround.rgb, abs(normal.y));
  // The light reaches a little around the edge, which looks soft.
  float facing = max((dot(normal, sunDirection.xyz) + 0.15) / 1.15, 0.0);
  vAmbient = color.rgb * ambient;
  vSun = color.rgb * sunColor.rgb * facing;
  vAlpha = color.a;
  vTexCoord = aTexCoord * uTexturePlace.zw + uTexturePlace.xy;
  vec4 shadow = shadowMatrix * vec4(position + normal * fogRange.z, 1.0);
  float fog = clamp((distance(position, eye.xyz) - fogRange.x) * fogRange.y, 0.0, 1.0);
  vShadow = vec4(shadow.xyz, fog * fog);
  vLook = aLook.xy;
}
)";

// Each surface gets a program without what it does not need: a condition would not help,
// since both ways are run where the processor draws.
inline const std::string WithTexture = "#define TEXTURE\n", WithShadows = "#define SHADOWS\n",
                         WithLook = "#define LOOK\n", WithHoles = "#define HOLES\n";

// Has no Header, so that one can be put in front with the switches between the two. The order of
// the steps counts: the texture changes alpha before holes are cut, so a vertex alpha of 0.8 on a
// texel of 0.6 gives 0.48 and is discarded. Fog comes before the look, so a grey object has grey
// fog on it as well. Fog travels in vShadow.w and is needed even without SHADOWS.
inline const std::string LitFragment = View + Look + R"(
uniform sampler2D uTexture;
uniform sampler2DShadow uShadow;
in vec3 vAmbient;
in vec3 vSun;
in vec4 vShadow;
centroid in vec2 vTexCoord;
flat in vec2 vLook;
in float vAlpha;
out vec4 oColor;

void main() {
  vec3 light = vSun;
#ifdef SHADOWS
  light *= textureLod(uShadow, vShadow.xyz, 0.0);
#endif
  vec4 color = vec4(vAmbient + light, vAlpha);
#ifdef TEXTURE
  color *= texture(uTexture, vTexCoord);
#endif
#ifdef HOLES
  if (color.a < 0.5) discard;
#endif
  color.rgb = mix(color.rgb, fogColor.rgb, vShadow.w);
#ifdef LOOK
  color.rgb = ApplyLook(color.rgb, vLook);
#endif
  oColor = color;
}
)";

// Takes the same attributes and instance rows as LitVertex but leaves out normals, sun and fog, so
// these objects keep their colour at any distance. uTexturePlace holds the offset in xy and the
// scale in zw: (0.5, 0, 0.5, 1) shows the right half of a texture.
inline const std::string UnlitVertex = Header + View + MeshInput + R"(
uniform vec4 uTexturePlace;
out vec4 vColor;
out vec2 vTexCoord;
flat out vec2 vLook;

void main() {
  gl_Position = viewProjection * vec4(WorldPosition(), 1.0);
  vColor = aColor * aInstanceColor;
  vTexCoord = aTexCoord * uTexturePlace.zw + uTexturePlace.xy;
  vLook = aLook.xy;
}
)";

// There is no switch for the texture here: it is read each time, and only a white one leaves the
// vertex colour as it is. The look changes rgb alone, so transparency stays the same when
// something is greyed.
inline const std::string UnlitFragment = Header + Look + R"(
uniform sampler2D uTexture;
in vec4 vColor;
in vec2 vTexCoord;
flat in vec2 vLook;
out vec4 oColor;

void main() {
  vec4 color = vColor * texture(uTexture, vTexCoord);
  oColor = vec4(ApplyLook(color.rgb, vLook), color.a);
}
)";

// Places vertices just as the shaders that draw colours do, but through whatever viewProjection
// the View block holds at that time. The attributes keep their locations, so a mesh needs no other
// vertex layout for this.
inline const std::string DepthVertex = Header + View + MeshInput + R"(
void main() { gl_Position = viewProjection * vec4(WorldPosition(), 1.0); }
)";

// A program in OpenGL ES needs a fragment shader even if it writes no colour; the depth comes from
// the triangle itself. Nothing is discarded, so holes in a texture count as solid here.
inline const std::string DepthFragment = Header + R"(
void main() {}
)";

// Corners arrive in the view's own coordinates, without instance rows. Locations 1 and 2 hold
// texture coordinates and colour, where meshes have their normal and colour, so the two vertex
// layouts cannot be exchanged. The outputs bear the names that QuadFragment, PlainFragment and
// LookedQuadFragment read.
inline const std::string QuadVertexShader = Header + View + R"(
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec2 aTexCoord;
layout(location = 2) in vec4 aColor;
out vec4 vColor;
out vec2 vTexCoord;

void main() {
  gl_Position = viewProjection * vec4(aPosition, 1.0);
  vColor = aColor;
  vTexCoord = aTexCoord;
}
)";

// Colour and alpha are both multiplied: a half transparent quad with a texel of alpha 0.5 ends at
// 0.25.
inline const std::string QuadFragment = Header + R"(
uniform sampler2D uTexture;
in vec4 vColor;
in vec2 vTexCoord;
out vec4 oColor;

void main() { oColor = vColor * texture(uTexture, vTexCoord); }
)";

// Without a picture.
inline const std::string PlainFragment = Header + R"(
in vec4 vColor;
out vec4 oColor;

void main() { oColor = vColor; }
)";

// The same for sprites that the editor shows in another way.
inline const std::string LookedQuadFragment = Header + Look + R"(
uniform sampler2D uTexture;
uniform vec2 uLook;
uniform vec4 uColor;
in vec4 vColor;
in vec2 vTexCoord;
out vec4 oColor;

void main() {
  vec4 color = vColor * texture(uTexture, vTexCoord);
  if (uColor.a > 0.0) color = vec4(uColor.rgb, color.a * uColor.a);
  oColor = vec4(ApplyLook(color.rgb, uLook), color.a);
}
)";

// A dome around the camera, always behind everything. Its mesh is a sphere.
inline const std::string SkyVertex = Header + R"(
layout(location = 0) in vec3 aPosition;
layout(location = 3) in vec2 aTexCoord;
uniform mat4 uMatrix;
uniform vec4 uTop;
uniform vec4 uBottom;
uniform vec4 uTexturePlace;
out vec3 vColor;
out vec2 vTexCoord;

void main() {
  vec4 position = uMatrix * vec4(aPosition, 1.0);
  gl_Position = position.xyww;
  vColor = mix(uBottom.rgb, uTop.rgb, smoothstep(-0.05, 0.75, aPosition.y * 2.0));
  vTexCoord = aTexCoord * uTexturePlace.zw + uTexturePlace.xy;
}
)";

// The gradient comes from SkyVertex, halfway between bottom and top where aPosition.y is 0.175; a
// white texture leaves it unchanged. SkyVertex sets z to w, which makes the depth exactly 1.
// Against a depth cleared to 1 the sky therefore passes with GL_LEQUAL, but not with GL_LESS.
inline const std::string SkyFragment = Header + R"(
uniform sampler2D uTexture;
in vec3 vColor;
in vec2 vTexCoord;
out vec4 oColor;

void main() { oColor = vec4(vColor * texture(uTexture, vTexCoord).rgb, 1.0); }
)";

// One triangle that covers everything.
inline const std::string ScreenVertex = Header + R"(
out vec2 vTexCoord;

void main() {
  vTexCoord = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
  gl_Position = vec4(vTexCoord * 2.0 - 1.0, 0.0, 1.0);
}
)";

// First of four parts: after it come one that defines ScreenColor, one that defines Graded, and
// one with main. They must be joined in this order, since GLSL knows a function only below its
// declaration. Parts take what they need from these uniforms: MarkEdges the depth, TurnColor the
// matrix, LookUpColor the table.
inline const std::string ScreenInput = Header + R"(
uniform sampler2D uTexture;
uniform highp sampler2D uDepth;
uniform sampler3D uLookup;
uniform mat4 uMatrix;
in vec2 vTexCoord;
out vec4 oColor;
)";

// Single pixels cost half as much as a place between them.
inline const std::string PlainColor = R"(
vec3 ScreenColor() { return texelFetch(uTexture, ivec2(gl_FragCoord.xy), 0).rgb; }
)";

// Of a picture with fewer pixels than the screen.
inline const std::string StretchedColor = R"(
vec3 ScreenColor() { return textureLod(uTexture, vTexCoord, 0.0).rgb; }
)";

// Smooths a step of colours.
inline const std::string SmoothColor = R"(
const vec3 Weights = vec3(0.3, 0.59, 0.11);
float Light(vec2 place) { return dot(textureLod(uTexture, place, 0.0).rgb, Weights); }
float Beside(int x, int y) {
  ivec2 pixel = clamp(ivec2(gl_FragCoord.xy) + ivec2(x, y), ivec2(0), textureSize(uTexture, 0) - 1);
  return dot(texelFetch(uTexture, pixel, 0).rgb, Weights);
}

// How many pixels the step goes on in one direction. `place` lies between its
// sides, where their light mixes; `change` tells what ends it.
float Follow(vec2 place, vec2 way, float light, float limit, out float change) {
  // What nobody sees is not worth the way.
  float length = limit < 0.008 ? 7.0 : 0.0;
  change = 0.0;
  // After the first pixel, each look-up falls between two.
  while (abs(change) < limit && length < 7.0) {
    float next = min(length + 1.0, 2.0);
    change = Light(place + way * (length + 0.5 + 0.5 * next)) - light;
    length += next;
  }
  return length;
}

// Leans towards the other side of the step, by as much of the pixel as that side
// would cover if the step were a straight line.
vec3 Smoothed(vec2 pixel) {
  vec2 x = vec2(pixel.x, 0.0), y = vec2(0.0, pixel.y);
  float own = Beside(0, 0);
  vec2 beside = vec2(Beside(-1, 0), Beside(1, 0)) - own;
  vec2 upright = vec2(Beside(0, -1), Beside(0, 1)) - own;
  bool lies = abs(upright.x) + abs(upright.y) > abs(beside.x) + abs(beside.y);
  vec2 sides = lies ? upright : beside;
  vec2 across = lies ? y : x, along = lies ? x : y;
  bool isFirst = abs(sides.x) > abs(sides.y);
  float step = isFirst ? sides.x : sides.y;
  if (isFirst) across = -across;
  vec2 between = vTexCoord + across * 0.5;
  float middle = own + step * 0.5, limit = abs(step) * 0.2, backChange, forthChange;
  float back = Follow(between, -along, middle, limit, backChange);
  float forth = Follow(between, along, middle, limit, forthChange);
  // Beyond its nearer end the line runs on either this side or the other one.
  bool isCut = (back < forth ? backChange : forthChange) * step > 0.0;
  float share = isCut ? 0.5 - min(back, forth) / (back + forth) : 0.0;
  return textureLod(uTexture, vTexCoord + across * share, 0.0).rgb;
}

vec3 ScreenColor() { return Smoothed(1.0 / vec2(textureSize(uTexture, 0))); }
)";

// What becomes of a colour on its way to the screen.
inline const std::string KeepColor = R"(
vec3 Graded(vec3 color) { return color; }
)";

// The target cuts off what is too bright.
inline const std::string TurnColor = R"(
vec3 Graded(vec3 color) { return (uMatrix * vec4(color, 1.0)).rgb; }
)";

inline const std::string LookUpColor = R"(
vec3 Graded(vec3 color) {
  const float Size = 32.0;
  return textureLod(uLookup, color * ((Size - 1.0) / Size) + 0.5 / Size, 0.0).rgb;
}
)";

// Also draws the second step of smoothing. MarkEdges has then left a depth of 1 at edges and 0
// elsewhere, and the triangle of ScreenVertex, with z = 0, lies at 0.5. Under GL_LESS it passes
// only at the edges, so the costly SmoothColor runs for few pixels.
inline const std::string ShowColor = R"(
void main() { oColor = vec4(Graded(ScreenColor()), 1.0); }
)";

// Marks in the depth where surfaces end or meet, too. There the world's depth bends or
// jumps; along a flat surface it changes evenly.
inline const std::string MarkEdges = R"(
float Depth(vec2 pixels) { return textureLod(uDepth, vTexCoord + pixels / vec2(textureSize(uDepth, 0)), 0.0).r; }

void main() {
  // Three places around this one, with their middle here. Two of them belong to the same
  // four pixels, which know each other's values without looking them up.
  vec2 inwards = 1.0 - 2.0 * mod(floor(gl_FragCoord.xy), 2.0);
  float own = Depth(vec2(0.0));
  float bend = Depth(-inwards) - own + dot(inwards, vec2(dFdx(own), dFdy(own)));
  gl_FragDepth = abs(bend) < 2e-5 ? 0.0 : 1.0;
  oColor = vec4(Graded(ScreenColor()), 1.0);
}
)";

// Colours what lies just outside the shapes in the texture.
inline const std::string OutlineFragment = Header + R"(
uniform sampler2D uTexture;
uniform vec4 uColor;
in vec2 vTexCoord;
out vec4 oColor;

void main() {
  if (texture(uTexture, vTexCoord).a > 0.5) discard;
  vec2 step = 3.0 / vec2(textureSize(uTexture, 0));
  float near = 0.0;
  for (int i = 0; i < 8; ++i) {
    float angle = float(i) * 0.7853982;
    near += texture(uTexture, vTexCoord + step * vec2(cos(angle), sin(angle))).a;
  }
  if (near <= 0.0) discard;
  oColor = vec4(uColor.rgb, uColor.a * min(near, 1.0));
}
)";

}  // namespace Engine::Shaders
